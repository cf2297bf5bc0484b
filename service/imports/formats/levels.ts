/** Parsers pay dearly for each level: a few megabytes of open brackets would take all memory. */
export const MAX_LEVELS = 1000;
export const tooDeep = () => new Error('Nested too deeply.');
