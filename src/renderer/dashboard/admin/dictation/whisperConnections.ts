/** What the monitor shows of each open line for dictation. */
import type { BillingOwner } from '#renderer/credits/speechCreditSource.ts';
import type { Id } from '#shared/records.ts';

export interface WhisperConnection {
  connectionId?: string;
  userId: Id;
  userEmail?: string | null;
  sessionId?: string | null;
  sessionState?: string | null;
  /** Older services tell only whether somebody records. */
  state?: string | null;
  connectedAt?: number | null;
  language?: string | null;
  locale?: string | null;
  appVersion?: string | null;
  billingOwner?: BillingOwner | null;
  overlayOpen?: boolean;
}

export const stateOf = ({ sessionState, state }: WhisperConnection): string =>
  sessionState ?? (state === 'recording' ? 'recording' : 'idle');

export const ageText = (connectedAt: number | null | undefined, now: number): string => {
  if (typeof connectedAt !== 'number' || !Number.isFinite(connectedAt)) return '—';
  const seconds = Math.max(0, Math.floor((now - connectedAt) / 1000));
  const minutes = Math.floor(seconds / 60);
  if (minutes < 1) return `${seconds}s`;
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
};

const SHOWN = 10;
const LONGEST = 14;
export const shortId = (id: string | null | undefined): string =>
  !id ? '—' : id.length > LONGEST ? `${id.slice(0, SHOWN)}…` : id;

export const filterConnections = (
  list: readonly WhisperConnection[],
  search: string,
  recordingOnly: boolean,
): WhisperConnection[] => {
  const text = search.trim().toLowerCase();
  return list.filter(
    (connection) =>
      (!recordingOnly || (connection.sessionState || connection.state) === 'recording') &&
      [connection.userEmail, connection.userId, connection.sessionId].some((value) =>
        String(value ?? '')
          .toLowerCase()
          .includes(text),
      ),
  );
};
