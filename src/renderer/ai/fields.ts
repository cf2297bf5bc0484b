export type Fields = Record<string, unknown>;

export const text = (value: unknown): string => (value === null || value === undefined ? '' : String(value));
