// The program's typed triggers by themselves, with the snippets that it is told. Started by matcher.ts.
import { EventEmitter } from 'node:events';
import { joinExpansion } from '#main/expansion.ts';
import { snippet } from '#main/matcher/matcherRig.fake.ts';
import { systemClipboard } from '#main/ports/systemClipboard.ts';
import type { Resource } from '#shared/records.ts';
import type { MatcherOrder } from './matcher.ts';

let snippets: Resource[] = [];
let fired: number[] = [];
/** A snippet that is still on its way when others are loaded is none of them. */
let idsUntil = 0;
const cacheEvents = new EventEmitter<{ 'cache-changed': [] }>();

const { matcher } = joinExpansion({
  cache: {
    getAllResources: () => snippets,
    getResource: () => null,
    hasAny: () => snippets.length > 0,
    usageCounts: () => new Map(),
    touchUsage(id) {
      if (Number(id) > idsUntil) fired.push(Number(id) - idsUntil);
    },
    getCurrentUserId: () => null,
  },
  cacheEvents,
  clipboard: systemClipboard,
  ourWindowHasRealFocus: () => false,
  systemIdleSec: () => -1,
  report: () => {},
});
matcher.setConfig({ enabled: true, expansionStyle: 'instant', expandOnPunctuation: false });

const run = (order: MatcherOrder) => {
  if (order.do === 'load') {
    idsUntil += snippets.length;
    snippets = order.snippets.map(([trigger, value, type], index) =>
      snippet(trigger, { id: idsUntil + index + 1, value, ...(type && { type }) }),
    );
    fired = [];
  }
  if (order.do !== 'read') cacheEvents.emit('cache-changed');
  return { fired, diagnostics: matcher.getDiagnostics() };
};

process.on('message', ({ id, order }: { id: number; order: MatcherOrder }) => {
  process.send?.({ id, answer: run(order) });
});
process.on('disconnect', () => {
  matcher.shutdown();
  process.exit();
});
process.send?.({ id: 0 });
