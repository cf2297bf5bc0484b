import { waitUntil } from '#shared/waitUntil.ts';
import type { Copy, Expander } from '../harness/expander.ts';
import type { Dice } from './dice.ts';

const BACK_WITHIN_MS = 3000;
const NOTHING: Copy = { text: '', html: '', rtf: '', png: null, uris: '', isSecret: false };

const inShort = (copy: Copy) =>
  JSON.stringify(copy, (_, value) =>
    typeof value === 'string' && value.length > 60 ? `${value.slice(0, 60)}… (${value.length})` : value,
  );

/** What the user copies in another application, to be there again after any number of expansions. */
export const copiedThings = (application: Expander, dice: Dice) => {
  let copied = NOTHING;
  let times = 0;

  const kinds: Record<string, () => Partial<Copy>> = {
    'a text': () => ({ text: `copied ${times}` }),
    'a long text': () => ({ text: `copied ${times} `.repeat(40_000) }),
    HTML: () => ({ text: `copied ${times}`, html: `<meta charset="utf-8"><b>copied ${times}</b>` }),
    'an image': () => ({ png: Buffer.alloc(dice.from(1, 500_000), `png ${times}`).toString('base64') }),
    'everything at once': () => ({
      text: `copied ${times}`,
      html: `<meta charset="utf-8"><b>copied ${times}</b>`,
      rtf: `{\\rtf1 copied ${times}}`,
      png: Buffer.alloc(1000, `png ${times}`).toString('base64'),
    }),
  };

  return {
    async copy(): Promise<string> {
      times += 1;
      const kind = dice.pick(Object.keys(kinds));
      copied = { ...NOTHING, ...kinds[kind]!() };
      await application.copy(copied);
      return kind;
    },
    /** What is wrong with the clipboard, once every expansion has had time to give it back. */
    async lost(): Promise<string | null> {
      let found = NOTHING;
      const isBack = async () => {
        found = await application.read();
        return JSON.stringify(found) === JSON.stringify(copied);
      };
      if (await waitUntil(isBack, 100, BACK_WITHIN_MS)) return null;
      return `copied ${inShort(copied)}, found ${inShort(found)}`;
    },
  };
};
