/** For a cell that asks about HTML: a line alone needs none. Several lines or columns fill more cells, as they should. */
export const intoCell = <Step extends object>(steps: readonly Step[]): readonly Step[] =>
  steps.map((step) =>
    'text' in step && !/[\n\t]/.test(String(step.text)) ? { ...step, html: '', rtf: '' } : step,
  );
