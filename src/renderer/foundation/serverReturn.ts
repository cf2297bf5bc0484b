/** Tells when the server answers again after it didn't: what failed meanwhile can be loaded now. */
import type { AxiosInstance } from 'axios';
import { asFailure, isUnreachable } from './requestPolicy.ts';

/** Said by what stands in front of a server that is away. */
const AWAY = [502, 503, 504];

const listeners = new Set<() => void>();
let isAway = false;

const note = (away: boolean) => {
  const isBack = isAway && !away;
  isAway = away;
  if (isBack) for (const listener of [...listeners]) listener();
};

export const noticeServerReturn = (client: AxiosInstance): void => {
  client.interceptors.response.use(
    (response) => {
      note(false);
      return response;
    },
    (error: unknown) => {
      const status = asFailure(error).response?.status;
      if (isUnreachable(error) || AWAY.includes(status ?? 0)) note(true);
      else if (status) note(false);
      throw error;
    },
  );
};

export const onServerReturn = (listener: () => void): (() => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};
