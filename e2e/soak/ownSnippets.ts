/** Snippets that stay all day, for windows that ask something. Random triggers use none of the letters from q on. */
import { type Client, snippet } from '#service/testing/client.ts';

export const TITLES = ['Ms.', 'Dr.', 'Professor'];

export const LETTER = {
  key: 'write',
  text: (name: string, title: string) => `To ${name}: dear ${title} ${name}, thank you.`,
};

/** Several snippets with one trigger. */
export const SIGNATURES = {
  key: 'sign',
  texts: { Formal: 'Yours sincerely, Ada', Short: 'Bye, Ada', Warm: 'Hugs & kisses – Ada' },
};

/** Nothing else begins like them. */
export const SUGGESTED = { tomorrow: 'see you tomorrow at nine', yesterday: 'as we said yesterday' };

export const saveOwnSnippets = async (client: Client): Promise<void> => {
  const named = (key: string, name: string, value: string, more = {}) =>
    client.post('/secured/resources', snippet(key, { name, value: `<p>${value}</p>`, ...more }));
  const replies = [
    await named(LETTER.key, 'Letter', LETTER.text('[#name#]', '[#title#]'), {
      variableChoices: [{ name: 'title', options: TITLES.map((label) => ({ label, html: label })) }],
    }),
  ];
  for (const [name, text] of Object.entries(SIGNATURES.texts))
    replies.push(await named(SIGNATURES.key, name, text.replace('&', '&amp;')));
  for (const [key, text] of Object.entries(SUGGESTED)) replies.push(await named(key, key, text));
  const refused = replies.find(({ status }) => status >= 300);
  if (refused) throw new Error(`The service refused a snippet: ${JSON.stringify(refused.body)}`);
};
