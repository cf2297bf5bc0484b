const LETTER = 'a-z\\u00c0-\\u024f';
const CODE_LINE =
  /^\s{2,}(?:const|let|var|if|for|while|return|function|class|import|export|def|public|private)\b/m;
const FUNCTION_WORDS = new Set(
  `the a an is are was were in on at to for with from of and or but not this that it you we they he she
  un une des les der die das ein eine el los las por para con est sunt care este din pentru cu pe la de si sa
  se nu mai sau dar cum foarte poate trebuie avea face fost`.split(/\s+/),
);

const isCode = (text: string) =>
  text.includes('```') ||
  /^#! *\//.test(text) ||
  (/\b(?:const|let|var)\s+\w+\s*=/.test(text) && /[{;]/.test(text)) ||
  /\b(?:import|export)\b[^\n]*\bfrom\s+['"]/.test(text) ||
  /\bdef\s+\w+\s*\([^)]*\)\s*:/.test(text) ||
  /<\?php/i.test(text);

const count = (text: string, pattern: string, flags = 'gi') =>
  text.match(new RegExp(pattern, flags))?.length ?? 0;

/** Two points for the first threshold that is passed, two more for the second. */
const steps = (isPast: readonly [boolean, boolean]) => 2 * isPast.filter(Boolean).length;

/** Tells sentences from code by what both are made of; 6 points are enough. */
export const readsAsProse = (given: string): boolean => {
  const text = given.trim();
  if (text.length < 10 || isCode(text)) return false;
  const sentences = count(text, '[.!?:]\\s+[A-Z\\u00c0-\\u024f]', 'g');
  const words = text.toLowerCase().split(/\s+/);
  const functionWords = (text.toLowerCase().match(/[\p{L}\p{N}_]+/gu) ?? []).filter((word) =>
    FUNCTION_WORDS.has(word),
  ).length;
  const letters = count(text, `[${LETTER}]`);
  const readable = (letters + count(text, '\\s')) / text.length;
  const lettersAWord = letters / words.length;
  const signs = count(text, '[{}[\\]=;<>|\\\\`~@#$%^&*]') / text.length;
  const points =
    steps([sentences >= 1, sentences >= 3]) +
    Number(/[.!?]$/.test(text)) +
    steps([functionWords >= 3, functionWords >= 6]) +
    steps([readable > 0.85, readable > 0.92]) +
    Number(lettersAWord >= 2.5 && lettersAWord <= 8) +
    steps([signs < 0.02, signs < 0.005]) +
    Number(count(text, `,\\s+[${LETTER}]`) >= 2) +
    Number(!CODE_LINE.test(text));
  return points >= 6;
};
