/** Fields that the user fills in before the snippet is pasted, written "[#name#]". */
export const FILL_IN_FIELD = /\[#([\p{L}\p{M}\p{N}_.\-\u200c\u200d]+)#\]/gu;

export const fillInFields = (value: string): string[] => value.match(FILL_IN_FIELD) ?? [];
