/** Between the MIME types that the program speaks and the target names that X11 applications ask for. */

/** Everything that one copy holds, by MIME type. */
export type ClipContent = ReadonlyMap<string, Buffer>;

export const TEXT = 'text/plain';
const HTML = 'text/html';
const RTF = 'text/rtf';

export const USUAL_TYPES = [TEXT, HTML, RTF, 'image/png'];

/** The best name of a type stands first. */
const TARGETS = new Map([
  [TEXT, ['UTF8_STRING', 'text/plain;charset=utf-8', 'STRING', 'TEXT', TEXT]],
  [RTF, [RTF, 'application/rtf']],
]);
/** Negotiation, not content. */
const PROTOCOL = new Set(['TARGETS', 'MULTIPLE', 'TIMESTAMP', 'SAVE_TARGETS', 'DELETE', 'INCR']);

/** Electron's way to name a format that is no MIME type. */
const RAW = /^electron application\/osclipboard;format="(.+)"$/;

export const targetsOf = (type: string): string[] => TARGETS.get(type) ?? [RAW.exec(type)?.[1] ?? type];

export const typesOf = (targets: string[]): string[] => {
  const type = (target: string) => {
    const known = [...TARGETS].find(([, names]) => names.includes(target))?.[0];
    return known ?? (target.includes('/') ? target : `electron application/osclipboard;format="${target}"`);
  };
  return [...new Set(targets.filter((target) => !PROTOCOL.has(target)).map(type))];
};

/** Readers that find no character set in HTML take it for Latin-1 or drop it. */
const withCharset = (html: Buffer) => {
  const needless = html.every((byte) => byte < 0x80) || /charset/i.test(html.toString('latin1', 0, 1024));
  return needless ? html : Buffer.concat([Buffer.from('<meta charset="utf-8">'), html]);
};

export const encode = (type: string, target: string, data: Buffer): Buffer => {
  if (target === 'STRING') return Buffer.from(data.toString('utf8').replace(/[^\0-\xff]/gu, '?'), 'latin1');
  return type === HTML ? withCharset(data) : data;
};

export const decode = (target: string, data: Buffer): Buffer =>
  target === 'STRING' ? Buffer.from(data.toString('latin1'), 'utf8') : data;
