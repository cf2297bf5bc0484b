/** The guide for new users waits for their first snippet in another application. */
import type { Id } from '#shared/records.ts';
import { broadcast } from './pages.ts';

const OWN_SNIPPET = /^[1-9]\d{0,18}$/;

export const guideExpansionReporter =
  (ourWindowHasRealFocus: () => boolean) =>
  (id: Id, mode: 'inline' | 'hotkey' | 'quick_access', demo = false): void => {
    const resourceId = String(id);
    if (demo || !OWN_SNIPPET.test(resourceId) || ourWindowHasRealFocus()) return;
    broadcast('GuideExpandedEvent', { resourceId, mode });
  };
