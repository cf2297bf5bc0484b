/** The windows beside the dashboard, each with something to show. */
import type { Page } from 'playwright-core';
import type { Client } from '#service/testing/client.ts';
import type { NoticeName } from '#shared/messages.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Dashboard, notifyPage } from './dashboard.ts';

interface OtherWindow {
  folder: string;
  /** What fills it. */
  notice: NoticeName;
  payload: unknown;
}

const snippet = (id: number, key: string, value: string, more = {}) => ({
  id,
  key,
  prefix: ';',
  name: 'A name',
  value,
  type: 'text',
  teamId: null,
  ...more,
});
const suggestion = { id: 1, literal: ';sig', name: 'Signature', preview: 'Best regards', matchKind: 'key' };
const choice = { name: 'by', options: [{ label: 'Post', html: '<p>post</p>' }] };

/** The other windows, each with the notice that fills it. */
export const WINDOWS: OtherWindow[] = [
  { folder: 'quick-access', notice: 'QuickAccessSignals', payload: 'focus' },
  { folder: 'preview', notice: 'PreviewRequest', payload: { resourceKeyIdentifier: 'h' } },
  {
    folder: 'picker',
    notice: 'PickerWindowRequest',
    payload: { resources: [snippet(1, 'a', 'x'), snippet(2, 'a', 'y')], __session: 1 },
  },
  {
    folder: 'replacements',
    notice: 'ReplacementWindowRequest',
    payload: {
      foundDynamicVariables: [],
      resource: snippet(3, 'b', '<p>[#who#] [#by#]</p>', { variableChoices: [choice] }),
      __session: 1,
    },
  },
  {
    folder: 'ai-command',
    notice: 'AICommandWindowData',
    payload: {
      accelerator: 'Ctrl+F6',
      selectedText: 'teh',
      selectedHtml: '',
      selectedRtf: '',
      loading: false,
      fromAIEnhance: true,
      timestamp: 1,
    },
  },
  {
    folder: 'suggestions',
    notice: 'SuggestionCardModel',
    payload: {
      word: 'sig',
      items: [suggestion],
      selectedIndex: 0,
      fresh: false,
      saveOffer: null,
      recall: null,
      arrows: true,
    },
  },
];

export const openFilled = async (
  dashboard: Dashboard,
  user: Client,
  { folder, notice, payload }: OtherWindow,
  options: Parameters<Dashboard['open']>[2],
): Promise<Page> => {
  const page = await dashboard.open(user, '/', { ...options, window: folder });
  const root = page.locator('[id$=WindowRoot]');
  // It hears nothing before it is drawn; the suggestions are drawn only once they have heard.
  await root.locator('> *').first().waitFor({ state: 'attached' });
  await pause(300);
  await notifyPage(page, notice, payload);
  if (!(await waitUntil(async () => (await root.innerText()) !== '', 50, 10_000)))
    throw new Error(`The window ${folder} stays empty.`);
  return page;
};
