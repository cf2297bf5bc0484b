/** What the name of a fill-in field is made of, for a character class. */
export const FIELD_NAME_CHARACTERS = '\\p{L}\\p{M}\\p{N}_.\\-\\u200c\\u200d';

/** Fields that the user fills in before the snippet is pasted, written "[#name#]". */
export const FILL_IN_FIELD = new RegExp(`\\[#([${FIELD_NAME_CHARACTERS}]+)#\\]`, 'gu');

export const fillInFields = (value: string): string[] => value.match(FILL_IN_FIELD) ?? [];
