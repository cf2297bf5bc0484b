import { z } from 'zod';
import { importCapOf } from '#shared/snippet/importFile.ts';
import { Answer } from '../http/answer.ts';
import { readBody } from '../http/readBody.ts';
import { type Route, userLarge } from '../http/route.ts';
import { createTurns } from '../http/turns.ts';
import { tooLarge } from '../problem.ts';
import { ENGLISH_NAMES, type PlaceholderNames } from './content/parts.ts';

const file = z.object({
  content: z.string({ error: 'The file is empty.' }),
  // They go into markup as they are.
  placeholderNames: z.record(z.string(), z.string().regex(/^[^<>"\r\n]{1,100}$/)).default({}),
});
const selection = file.extend({
  pairs: z.array(z.object({ trigger: z.string(), value: z.string(), name: z.string().nullish() })).optional(),
  selectedKeys: z.array(z.string()).optional(),
});

const checkLength = <Body extends { content: string }>(body: Body): Body => {
  if (body.content.length > importCapOf(body.content)) throw tooLarge('This file is too large.');
  return body;
};

const namesFrom = (given: PlaceholderNames): PlaceholderNames => ({ ...ENGLISH_NAMES, ...given });

/** One file of an account after the other: a second attempt finds what the first has saved. */
const turns = createTurns({ atOnce: 1, waiting: 5 });

/** What reads and saves files is loaded when somebody first needs it, not at the start. */
export const importRoutes: Route[] = [
  userLarge('POST /secured/resources-import/preview', ({ service, caller: { accountId }, body, hungUp }) => {
    const { content, placeholderNames } = checkLength(readBody(file, body));
    return turns.run(accountId, async () => {
      if (hungUp.aborted) return null;
      const { inImportThread } = await import('./inImportThread.ts');
      const { libraryFor } = await import('./libraryTriggers.ts');
      const library = await libraryFor(service, accountId, content);
      const [answer] = await inImportThread({
        kind: 'preview',
        content,
        library,
        names: namesFrom(placeholderNames),
      });
      return new Answer(200, Buffer.from(answer!.buffer), {
        'content-type': 'application/json; charset=utf-8',
      });
    });
  }),
  userLarge('POST /secured/resources-import/ai-preview', async (call) => {
    const { content } = checkLength(readBody(file, call.body));
    const { readWithAi } = await import('./readWithAi.ts');
    return readWithAi(call, content);
  }),
  userLarge('POST /secured/resources-import/commit', ({ service, caller: { accountId }, body }) => {
    const { content, pairs, selectedKeys, placeholderNames } = checkLength(readBody(selection, body));
    return turns.run(accountId, async () => {
      const { commitImport } = await import('./commitImport.ts');
      return commitImport(service, accountId, pairs ?? content, selectedKeys, namesFrom(placeholderNames));
    });
  }),
];
