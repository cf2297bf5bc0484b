/** What both sides of an import must agree on. */

/** Also the name of the format of a file that this program has exported itself. */
export const OWN_FORMAT = 'own';

/** Spreadsheets save it with other signs between the cells, or with quotes around them. */
const OWN_HEAD = /^\uFEFF?"?Prefix"?([,;\t])"?Key"?\1"?Name"?\1"?Type"?\1"?Value"?(?:\1|[\r\n]|$)/;

export const isOwnExport = (text: string): boolean => OWN_HEAD.test(text);

/** What stands between the cells of an own export. */
export const ownDelimiterOf = (text: string): string => OWN_HEAD.exec(text)?.[1] ?? ',';

/** In bytes of the file and in signs of what is sent. The program takes back all that it has exported. */
export const importCapOf = (text: string): number => (isOwnExport(text) ? 32 : 5) * 1024 * 1024;
