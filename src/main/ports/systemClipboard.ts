import { ClipboardItem, clipboard } from 'electron';
import type { ClipboardPort } from './clipboard.ts';

const HTML = 'text/html';
const RTF = 'text/rtf';
const PNG = 'image/png';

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
  const imageType = imageTypeOf(types);
  const [html, rtf, image] = await Promise.all([partOf(HTML), partOf(RTF), partOf(imageType)]);
  return {
    html: (await html?.text()) ?? '',
    rtf: (await rtf?.text()) ?? '',
    image: image && imageType ? { type: imageType, data: image } : null,
  };
};

const write: ClipboardPort['write'] = async ({ text, html, rtf, image }) => {
  const parts: Record<string, string | Blob> = {};
  if (text) parts['text/plain'] = text;
  if (html) parts[HTML] = html;
  if (rtf) parts[RTF] = rtf;
  if (image) parts[image.type] = image.data;
  if (Object.keys(parts).length === 0) clipboard.clear();
  else await clipboard.write([new ClipboardItem(parts)]);
};

export const systemClipboard: ClipboardPort = {
  readText: () => clipboard.readText(),
  readRich,
  write,
  primary: process.platform === 'linux' ? clipboard.selection : null,
};
