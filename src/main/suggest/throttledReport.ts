const THROTTLE_MS = 300_000;

const THROTTLED = new Set([
  'suggest_popup_shown',
  'recall_shown',
  'phrase_offer_shown',
  'suggest_popup_dismissed',
  'recall_dismissed',
  'phrase_offer_dismissed',
]);

type Report = (event: string, properties: Record<string, unknown>) => void;

/** What happens all day is told every few minutes, with how often it happened. */
export const throttledReport = (report: Report): Report => {
  const seen = new Map<string, { count: number; sentAt: number }>();
  return (event, properties) => {
    if (!THROTTLED.has(event)) {
      report(event, properties);
      return;
    }
    const { count, sentAt } = seen.get(event) ?? { count: 0, sentAt: Number.NEGATIVE_INFINITY };
    const due = Date.now() - sentAt >= THROTTLE_MS;
    seen.set(event, due ? { count: 0, sentAt: Date.now() } : { count: count + 1, sentAt });
    if (due) report(event, { ...properties, shownSinceLast: count + 1 });
  };
};
