import { notify } from '#main/pages.ts';

/** A break that heals within this time is no news to the user. */
const BREAK_MS = 2000;

export type SpeechLinkState = ReturnType<typeof createSpeechLinkState>;

/** Whether the overlay reaches the speech service, as it said last. */
export const createSpeechLinkState = () => {
  let status: string | undefined;
  let lostAt: number | null = null;
  const isConnected = () => status === 'connected';
  return {
    status: () => status ?? 'disconnected',
    isConnected,
    isLostForLong: () => !isConnected() && (lostAt === null || Date.now() - lostAt >= BREAK_MS),
    last: () => status,
    report(next: string) {
      if (isConnected() && next !== 'connected') lostAt = Date.now();
      status = next;
      notify('MainWindow', 'speechLinkStatusChanged', next);
    },
  };
};
