/** What old programs wrote before everybody agreed on one encoding, by the user's language. */
const OLD_ENCODINGS: Record<string, string> = {
  ru: 'windows-1251',
  ja: 'shift_jis',
  ko: 'euc-kr',
  zh: 'gb18030',
  ro: 'windows-1250',
};

/** A text in Latin letters has a zero beside each of them. */
const wideEncoding = (bytes: Uint8Array): string | undefined => {
  const sample = bytes.subarray(0, 1000);
  const zeros = [0, 0];
  for (const [index, byte] of sample.entries()) if (byte === 0) zeros[index % 2]! += 1;
  if (zeros[1]! > sample.length / 4) return 'utf-16le';
  return zeros[0]! > sample.length / 4 ? 'utf-16be' : undefined;
};

/** In an old encoding hardly two letters in a row look like one of UTF-8. */
const isMostlySound = (text: string): boolean => {
  let [sound, broken] = [0, 0];
  for (let at = 0; at < text.length; at += 1) {
    const code = text.charCodeAt(at);
    if (code === 0xfffd) broken += 1;
    else if (code > 0x7f) sound += 1;
  }
  return sound > 3 * broken;
};

export const decodeText = (bytes: Uint8Array, locale: string): string => {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  const wide = wideEncoding(bytes);
  if (wide) return new TextDecoder(wide).decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    // One broken letter costs only itself.
    const text = new TextDecoder().decode(bytes);
    if (isMostlySound(text)) return text;
    return new TextDecoder(OLD_ENCODINGS[locale.slice(0, 2)] ?? 'windows-1252').decode(bytes);
  }
};

export const readTextFile = async (file: Blob, locale: string): Promise<string> =>
  decodeText(new Uint8Array(await file.arrayBuffer()), locale);
