/** What an error may say to others: what went wrong, but not on whose computer or with which text. */
const MASKS: readonly (readonly [RegExp, string])[] = [
  // Tokens, wherever they stand.
  [/\beyJ[\w-]+\.[\w-]+\.[\w-]*/g, '[token]'],
  [/\b(bearer|basic)\s+[^\s"',]+/gi, '$1 [token]'],
  [/([?&#;](?:[\w-]*token|code|key|secret|password)=)[^&\s"']+/gi, '$1[secret]'],
  // The engine quotes what it could not read.
  [/(?:\.{3})?"[\s\S]*"(?:\.{3})? is not valid JSON/g, '… is not valid JSON'],
  // Of a file only its name and line.
  [
    /(?:file:\/{2,3}|\b[a-z]:[\\/]|\\\\|(?<!\w)\/(?=(?:home|Users|root|tmp|var|opt|usr|private|Applications|Volumes|mnt|media|run)\/))(?:[^\\/\r\n"'`<>():]*(?::(?=[\\/]))?[\\/]+)+/gi,
    '…/',
  ],
];

export const maskErrorText = (text: string): string =>
  MASKS.reduce((masked, [pattern, instead]) => masked.replace(pattern, instead), text);
