/** Dots and dashes alone are what recognisers make of silence. */
export const holdsSpeech = (text: string): boolean => /[\p{L}\p{N}]/u.test(text);
