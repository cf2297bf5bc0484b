import { ClipboardItem, clipboard } from 'electron';
import type { ClipboardPort, PrimarySelection } from './clipboard.ts';
import { readOnceChanged, windowsClipboardChanges, windowsLines } from './windows/windowsClipboard.ts';
import { passingClipboardWriter, windowsClipboardCalls } from './windows/windowsClipboardWriter.ts';

const onWindows = process.platform === 'win32';
const onLinux = process.platform === 'linux';

const HTML = 'text/html';
const RTF = 'text/rtf';
const PNG = 'image/png';
/** How file managers on Linux copy and cut files. */
const FILES = ['text/uri-list', 'x-special/gnome-copied-files', 'application/x-kde-cutselection'];

/**
 * How LibreOffice knows its own cells and drawings again: it would paste their picture. By the last one Writer knows that
 * cells become a table, not a spreadsheet in the text.
 */
const OFFICE =
  /^(?:application\/x-openoffice-(?:embed-source-xml|objectdescriptor-xml|drawing)\b|text\/richtext$)/;
/** Only cells come in it. */
const CELLS = /^application\/x-openoffice-dif\b/;
/** LibreOffice tries for seconds to make a picture of more, and mostly has none then. */
const MOST_CELLS_IN_PICTURE = 10_000;

const rawFormat = (name: string) => `electron application/osclipboard;format="${name}"`;
/** Password managers mark by it what no history of copies shall keep. */
const SECRET = rawFormat('x-kde-passwordManagerHint');
/** Without it Vim takes a text that ends in a line break for whole lines, and puts them above the caret's. */
const VIM = rawFormat('_VIMENC_TEXT');
const vimText = (text: string) => `\0utf-8\0${text}`;

const imageTypeOf = (types: string[]) => {
  const images = types.filter((type) => type.toLowerCase().startsWith('image/'));
  return images.find((type) => type === PNG) ?? images[0];
};

const readRich: ClipboardPort['readRich'] = async () => {
  const [item] = await clipboard.read().catch(() => []);
  const types = item?.types ?? [];
  const partOf = async (type: string | undefined) => {
    if (!item || !type || !types.includes(type)) return null;
    const part = await item.getType(type).catch(() => null);
    return part instanceof Blob && part.size > 0 ? part : null;
  };
  // First: while an office makes a picture or its own formats, the next piece of a long HTML would come too late.
  const [html, rtf, ...copied] = await Promise.all([HTML, RTF, ...FILES].map(partOf));
  const markup = await html?.text();
  // Not by its length: formatted cells have far more of it.
  const hasNoPicture =
    types.some((type) => CELLS.test(type)) &&
    !(markup && markup.split('<td').length <= MOST_CELLS_IN_PICTURE);
  const imageType = imageTypeOf(types);
  const office = types.filter((type) => imageType && OFFICE.test(type));
  const [image, ...own] = await Promise.all([hasNoPicture ? undefined : imageType, ...office].map(partOf));
  // Of a large sheet some may come too late: Writer would paste nothing at all then.
  const files = [...copied, ...(own.every(Boolean) ? own : [])];
  const found = [...FILES, ...office].flatMap((type, index) =>
    files[index] ? [[type, files[index]] as const] : [],
  );
  return {
    ...(found.length > 0 && { files: Object.fromEntries(found) }),
    ...(types.includes(SECRET) && { isSecret: true }),
    html: markup ?? '',
    rtf: (await rtf?.text()) ?? '',
    image: image && imageType ? { type: imageType, data: image } : null,
  };
};

const writeInPassing = passingClipboardWriter(windowsClipboardCalls);

/** Which part is meant, as only Windows marks it. Elsewhere browsers take the marks into the text, and tear its line there. */
const FRAGMENT_MARKS = /<!--(?:Start|End)Fragment-->/g;

const write: ClipboardPort['write'] = async (
  { text: given = '', html: givenHtml = '', rtf = '', image, files, isSecret },
  how,
) => {
  const text = onWindows && how !== 'asFound' ? windowsLines(given) : given;
  const html = onWindows || how !== 'inPassing' ? givenHtml : givenHtml.replace(FRAGMENT_MARKS, '');
  const hasOnlyTexts = (text || html || rtf) && !image && !files;
  if (onWindows && how && hasOnlyTexts && (await writeInPassing({ text, html, rtf }))) return;
  const parts: Record<string, string | Blob> = {};
  if (text) parts['text/plain'] = text;
  if (html) parts[HTML] = html;
  if (rtf) parts[RTF] = rtf;
  if (image) parts[image.type] = image.data;
  const put = (content: typeof parts) => clipboard.write([new ClipboardItem(content)]);
  const isMarked = onLinux && (isSecret || how === 'inPassing') && Object.keys(parts).length > 0;
  if (files || isMarked) {
    const whole = await put({ ...parts, ...files, ...(isMarked && { [SECRET]: 'secret' }) }).then(
      () => true,
      () => false,
    );
    // A system that refuses their formats still gets the rest.
    if (whole) return;
  }
  if (Object.keys(parts).length === 0) clipboard.clear();
  else await put(parts);
};

const read = () => clipboard.readText();
const readText = onWindows ? readOnceChanged(read, windowsClipboardChanges()) : read;

/** Known from the start, so that the next application to copy finds the clipboard closed. */
const writeAndKnow: ClipboardPort['write'] = async (content, how) => {
  await write(content, how);
  await readText().catch(() => {});
};

const { selection } = clipboard;
const primary: PrimarySelection = {
  readText: () => selection.readText(),
  async writeText(text, how) {
    const passing = { 'text/plain': text, [SECRET]: 'secret', [VIM]: vimText(text) };
    const isWritten =
      how === 'inPassing' &&
      (await selection.write([new ClipboardItem(passing)]).then(
        () => true,
        () => false,
      ));
    if (!isWritten) await selection.writeText(text);
  },
  clear: () => selection.clear(),
};

export const systemClipboard: ClipboardPort = {
  readText,
  readRich,
  write: onWindows ? writeAndKnow : write,
  primary: onLinux ? primary : null,
};
