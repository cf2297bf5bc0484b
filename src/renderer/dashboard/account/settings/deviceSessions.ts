/** The account's sign-ins, as the service lists and ends them. */
import { apiClient, type Wrapped } from '#renderer/foundation/apiClient.ts';
import type { Id } from '#shared/records.ts';

export interface DeviceSession {
  id: Id;
  surface?: string;
  platform?: string;
  deviceName?: string;
  appVersion?: string;
  lastUsedAt?: string;
  createdAt?: string;
}
export interface SessionList {
  /** This device's own. */
  current: string | null;
  sessions: DeviceSession[];
}

const QUIET = { timeout: 15_000, bookkeeping: true };

export const listSessions = async (): Promise<SessionList> => {
  const reply = await apiClient.get<Wrapped<Partial<SessionList>>>('/secured/sessions', undefined, QUIET);
  const { current, sessions } = reply.data?.data ?? {};
  return {
    current: current == null ? null : String(current),
    sessions: Array.isArray(sessions) ? sessions : [],
  };
};

export const revokeSession = async (id: Id): Promise<boolean> => {
  const path = `/secured/sessions/${encodeURIComponent(String(id))}`;
  const reply = await apiClient.deleteMethod<Wrapped<{ revoked?: unknown }>>(path, QUIET);
  return reply.data?.data?.revoked === true;
};

export const revokeOtherSessions = async (): Promise<number> => {
  const reply = await apiClient.post<Wrapped<{ revoked?: unknown }>>(
    '/secured/sessions/revoke-others',
    {},
    QUIET,
  );
  const revoked = reply.data?.data?.revoked;
  return typeof revoked === 'number' ? revoked : 0;
};

export const systemOf = (platform: string | undefined): 'Windows' | 'macOS' | 'Linux' | null => {
  if (/^win/i.test(platform ?? '')) return 'Windows';
  if (/^(darwin|mac)/i.test(platform ?? '')) return 'macOS';
  return /^linux/i.test(platform ?? '') ? 'Linux' : null;
};

/** Empty for a text that is no date. */
export const dateText = (value: string | undefined, locale: string): string => {
  const date = new Date(value ?? '');
  if (Number.isNaN(date.getTime())) return '';
  const form = { dateStyle: 'medium', timeStyle: 'short' } as const;
  try {
    return new Intl.DateTimeFormat(locale, form).format(date);
  } catch {
    return new Intl.DateTimeFormat(undefined, form).format(date);
  }
};
