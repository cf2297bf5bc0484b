import { expect, test } from 'vitest';
import { guideExpansionReporter } from './guideExpansion.ts';
import { connectPages } from './pages.ts';

test('the guide hears of the user’s own snippets in other applications only', () => {
  const heard: unknown[] = [];
  const disconnect = connectPages((_to, _name, payload) => void heard.push(payload));
  let inOurWindow = false;
  const report = guideExpansionReporter(() => inOurWindow);
  for (const id of ['0123', -1, 0, '1'.repeat(20)]) report(id, 'inline');
  report(7, 'inline', true);
  inOurWindow = true;
  report(7, 'inline');
  inOurWindow = false;
  report(7, 'inline');
  report('9'.repeat(19), 'hotkey');
  disconnect();
  expect(heard).toEqual([
    { resourceId: '7', mode: 'inline' },
    { resourceId: '9'.repeat(19), mode: 'hotkey' },
  ]);
});
