import { appConfig } from './appConfig.ts';

/** A service on this very computer needs no network. */
export const isServiceHere = (): boolean =>
  /^https?:\/\/(127\.|localhost\b|\[::1\])/.test(appConfig.api.baseApi);

export const isCutOff = (): boolean => navigator.onLine === false && !isServiceHere();
