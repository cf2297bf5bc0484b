import { textBetween } from '../http/readBody.ts';

/** Two letters are a whole name in Chinese. */
export const personName = textBetween('The full name', 2, 1000);
