import { z } from 'zod';
import { readBody } from '../http/readBody.ts';
import { type Route, user } from '../http/route.ts';
import { notConfigured, Problem } from '../problem.ts';

/** As much as the import window sends. */
const MAX_LENGTH = 5 * 1024 * 1024;

const file = z.object({ content: z.string({ error: 'The file is empty.' }) });
const selection = file.extend({
  pairs: z.array(z.object({ trigger: z.string(), value: z.string(), name: z.string().nullish() })).optional(),
  selectedKeys: z.array(z.string()).optional(),
});

const checkLength = <Body extends { content: string }>(body: Body): Body => {
  if (body.content.length > MAX_LENGTH) throw new Problem(413, 'TOO_LARGE', 'This file is too large.');
  return body;
};

/** The parsers of foreign formats are loaded when somebody first needs them, not at the start. */
export const importRoutes: Route[] = [
  user('POST /secured/resources-import/preview', async ({ service, caller, body }) => {
    const { content } = checkLength(readBody(file, body));
    const { previewImport } = await import('./previewImport.ts');
    return previewImport(service, caller.accountId, content);
  }),
  user('POST /secured/resources-import/ai-preview', () => {
    throw notConfigured('AI is not set up on this server.');
  }),
  user('POST /secured/resources-import/commit', async ({ service, caller, body }) => {
    const { content, pairs, selectedKeys } = checkLength(readBody(selection, body));
    const { commitImport } = await import('./commitImport.ts');
    return commitImport(service, caller.accountId, pairs ?? content, selectedKeys);
  }),
];
