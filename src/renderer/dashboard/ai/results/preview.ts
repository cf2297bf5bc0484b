import type { ResultHistoryEntry } from '#shared/records.ts';

export const oneLine = (text: string): string => text.replace(/\s+/g, ' ').trim();

export const previewOf = (text: string, length: number): string => {
  const line = oneLine(text);
  return line.length > length ? `${line.slice(0, length)}...` : line;
};

/** What the user had asked for; nobody asks for what was dictated. */
export const promptOf = ({ featureType, commandText, inputText }: ResultHistoryEntry): string => {
  if (featureType === 'whisper') return '';
  return featureType === 'ai_command' ? commandText : inputText;
};
