import { broadcast } from '#main/pages.ts';
import type { MatchEntry } from '#main/triggers/triggerPattern.ts';
import type { ExpansionSuccessNotice } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { replaceTags } from '#shared/snippet/replaceMarkup.ts';
import type { DemoSlot } from './demoSlot.ts';

/** What every window hears of a firing: that it succeeded only once the snippet has landed, or its window comes. */
export interface FiringNotices {
  begin(entries: MatchEntry[], literal: string, opensWindow: boolean): void;
  succeeded(): void;
  failed(reason: string): void;
  /** The demo that went through a window, which may be long after its firing. */
  windowPasted(pasted: boolean): void;
}

const lengthOf = (value: string) => (/^\s*</.test(value) ? replaceTags(value, /<[^>]+>/g, '') : value).length;

export const createFiringNotices = (demo: DemoSlot, ourWindowHasRealFocus: () => boolean): FiringNotices => {
  let pending: { notice: ExpansionSuccessNotice; finish: ((reason?: string) => void) | null } | null = null;
  let isDemo = false;
  /** The notice for a snippet of the user's own. A demo may still wait in its window. */
  let unsent: ExpansionSuccessNotice | null = null;

  const end = (reason?: string) => {
    const done = pending;
    pending = null;
    if (done && reason === undefined) broadcast('ExpansionSuccessNotice', done.notice);
    done?.finish?.(reason);
  };

  return {
    begin(entries, literal, opensWindow) {
      const shown = entries.find(({ id }) => id === DEMO_ID) ?? entries[0];
      if (!shown) return;
      isDemo = shown.id === DEMO_ID;
      const notice = { chars: lengthOf(shown.value), mode: 'inline' as const, demo: isDemo };
      if (!isDemo) {
        if (opensWindow) broadcast('ExpansionSuccessNotice', notice);
        else unsent = notice;
        return;
      }
      const number = demo.attempt();
      const event = { bare: demo.isBare(literal), literal, ...(number !== null && { attempt: number }) };
      const isArmed = demo.literal() !== null;
      const ownWindow = ourWindowHasRealFocus();
      if (isArmed) broadcast('DemoFiringEvent', event);
      pending = {
        notice: { ...notice, demoPart: demo.partOf(literal) },
        finish: isArmed
          ? (reason) =>
              broadcast('DemoFiredEvent', {
                ...event,
                pasted: reason === undefined,
                ...(ownWindow && { ownWindow }),
                ...(reason !== undefined && { reason }),
              })
          : null,
      };
    },
    succeeded() {
      if (isDemo) end();
      else if (unsent) broadcast('ExpansionSuccessNotice', unsent);
      unsent = null;
    },
    failed(reason) {
      if (isDemo) end(reason);
      unsent = null;
    },
    windowPasted: (pasted) => end(pasted ? undefined : 'not_pasted'),
  };
};
