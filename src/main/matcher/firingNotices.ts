import { broadcast } from '#main/pages.ts';
import type { MatchEntry } from '#main/triggers/triggerPattern.ts';
import type { ExpansionSuccessNotice } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { replaceTags } from '#shared/snippet/replaceMarkup.ts';
import type { DemoSlot } from './demoSlot.ts';

/** What every window hears of a firing. The tutorial's demo is announced only once it has landed. */
export interface FiringNotices {
  begin(entries: MatchEntry[], literal: string): void;
  succeeded(): void;
  failed(reason: string): void;
  /** The demo that went through a window, which may be long after its firing. */
  windowPasted(pasted: boolean): void;
}

const AFTER_PASTE_MS = 60;

const lengthOf = (value: string) => (/^\s*</.test(value) ? replaceTags(value, /<[^>]+>/g, '') : value).length;

export const createFiringNotices = (demo: DemoSlot, ourWindowHasRealFocus: () => boolean): FiringNotices => {
  let pending: { notice: ExpansionSuccessNotice; finish: ((reason?: string) => void) | null } | null = null;
  let isDemo = false;

  const end = (reason?: string) => {
    const done = pending;
    pending = null;
    if (done && reason === undefined) broadcast('ExpansionSuccessNotice', done.notice);
    done?.finish?.(reason);
  };

  return {
    begin(entries, literal) {
      const shown = entries.find(({ id }) => id === DEMO_ID) ?? entries[0];
      if (!shown) return;
      isDemo = shown.id === DEMO_ID;
      const notice = { chars: lengthOf(shown.value), mode: 'inline' as const, demo: isDemo };
      if (!isDemo) {
        // The application asks for the snippet now: the windows can hear of it a moment later.
        setTimeout(() => broadcast('ExpansionSuccessNotice', notice), AFTER_PASTE_MS);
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
    },
    failed(reason) {
      if (isDemo) end(reason);
    },
    windowPasted: (pasted) => end(pasted ? undefined : 'not_pasted'),
  };
};
