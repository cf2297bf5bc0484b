/** A word that splits or ends a line would be read as more words, or as another command. */
const isWord = (word: string) => word !== '' && !/[\s\p{Cc}]/u.test(word);

/** One command to the helper; null when a word can't stand in it. */
export const commandLine = (words: readonly string[]): string | null =>
  words.every(isWord) ? words.join(' ') : null;
