/** The line of text in which the caret stands; indices are UTF-16 units. */
export const paragraphAround = (
  value: string,
  caret: number,
): { start: number; end: number; text: string } => {
  const at = Math.min(Math.max(0, caret), value.length);
  const start = Math.max(value.lastIndexOf('\n', at - 1), value.lastIndexOf('\r', at - 1)) + 1;
  const rest = value.slice(at).search(/[\r\n]/);
  const end = rest < 0 ? value.length : at + rest;
  return { start: at === 0 ? 0 : start, end, text: value.slice(at === 0 ? 0 : start, end) };
};
