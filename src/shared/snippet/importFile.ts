/** What both sides of an import must agree on. */

/** Also the name of the format of a file that this program has exported itself. */
export const OWN_FORMAT = 'own';

const OWN_HEAD = 'Prefix,Key,Name,Type,Value,';

export const isOwnExport = (text: string): boolean => text.startsWith(OWN_HEAD, text[0] === '\uFEFF' ? 1 : 0);

/** In bytes of the file and in signs of what is sent. The program takes back all that it has exported. */
export const importCapOf = (text: string): number => (isOwnExport(text) ? 32 : 5) * 1024 * 1024;
