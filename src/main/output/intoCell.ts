/**
 * For cells that ask about HTML: a line alone needs none. Several lines or columns fill more cells, as they should. Who
 * `isTyping` in a cell isn't asked there, until the first key leads out of it.
 */
export const intoCell = <Step extends object>(steps: readonly Step[], isTyping: boolean): readonly Step[] => {
  let isInside = isTyping;
  return steps.map((step) => {
    isInside &&= !('key' in step);
    const isLine = 'text' in step && !/[\n\t]/.test(String(step.text));
    return isLine && !isInside ? { ...step, html: '', rtf: '' } : step;
  });
};
