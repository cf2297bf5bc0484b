import { appConfig } from '#renderer/foundation/appConfig.ts';
import { codePoints } from '#shared/text.ts';
import type { TextIn } from '#shared/translationTable.ts';

const { messageMinLength, messageMaxLength } = appConfig.validation;

/** The text is what counts: a picture alone, or an empty line, is no message. */
export const messageOf = (html: string): string =>
  new DOMParser().parseFromString(html, 'text/html').body.textContent?.trim() ? html : '';

/** What is wrong with a message. Its markup counts too. */
export const messageFault = (message: string): { text: TextIn<'support'>; count?: number } | undefined => {
  const { length } = codePoints(message);
  if (!length) return { text: 'messageRequired' };
  if (length < messageMinLength) return { text: 'messageMin', count: messageMinLength };
  if (length > messageMaxLength) return { text: 'messageMax', count: messageMaxLength };
  return undefined;
};
