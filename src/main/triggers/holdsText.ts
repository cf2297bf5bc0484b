/** Of a formatted text: tags with ordinary blanks between them, and no picture or placeholder. */
const EMPTY = /^(?:[ \t\r\n]|<(?!img\b|[^<>]*\sdata-placeholder=)[^<>]*>)*$/i;

/** Ordinary blanks and breaks alone are a snippet that nobody has written yet; a no-break space is one on purpose. */
export const holdsText = ({ type, value }: { type?: string | null; value?: string | null }): boolean => {
  if (!value || /^[ \t\r\n]*$/.test(value)) return false;
  const isFormatted = (!type || type === 'text') && value.trimStart().startsWith('<');
  return !isFormatted || !EMPTY.test(value);
};
