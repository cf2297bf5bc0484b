/** A user who types a word and presses a hotkey, in place of prefixes. */
import type { Page } from 'playwright-core';
import { Client } from '#service/testing/client.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { createAccount, switchExpansionOn } from './newcomer.ts';

/** Shared keys of the account in use, as the pages store them. */
const sessionOf = (page: Page) =>
  page.evaluate(() => ({
    url: window.tandrivel!.apiServer,
    id: Number(localStorage.getItem('id')),
    accessToken: localStorage.getItem('accessToken') ?? '',
  }));

export const becomeHotkeyUser = async (
  page: Page,
  snippets: readonly (readonly [key: string, value: string, prefix?: string])[],
  hotkeys: { hotkey: string; previewHotkey: string },
  /** Brings what else the account has, before the program loads it. */
  prepare: (client: Client) => Promise<void> = async () => {},
): Promise<Client> => {
  await createAccount(page, 'grace@example.org', 'Grace Hopper');
  await page.getByRole('button', { name: 'Create Snippet' }).waitFor();
  const { url, ...session } = await sessionOf(page);
  const client = Object.assign(new Client(url), session);
  const saved = await client.patch(`/secured/users/${client.id}`, {
    ...hotkeys,
    triggersState: { activationMode: 'hotkey' },
  });
  if (saved.status !== 200) throw new Error(JSON.stringify(saved.body));
  for (const [key, value, prefix = null] of snippets) {
    const reply = await client.post('/secured/resources', { key, prefix, name: key, value, type: 'text' });
    if (reply.status >= 300) throw new Error(JSON.stringify(reply.body));
  }
  await prepare(client);
  await page.reload();
  await switchExpansionOn(page);
  const isCached = async () => {
    const keys = await page.evaluate(() => window.tandrivel!.api.invoke('listCachedTriggerKeys'));
    return snippets.every(([key]) => keys.some((row) => row.key === key));
  };
  if (!(await waitUntil(isCached, 50, 10_000))) throw new Error('The library does not arrive');
  return client;
};
