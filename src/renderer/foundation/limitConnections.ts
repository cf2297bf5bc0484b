import { appConfig } from './appConfig.ts';

const originOf = (address: string | undefined): string[] => {
  try {
    return address ? [new URL(address).origin] : [];
  } catch {
    return [];
  }
};

/** Where a page asks the main process and waits, on machines without Electron's binary; it leads nowhere else. */
const QUESTIONS = 'https://preload.invalid';

/**
 * From now on this page talks to its own server alone, and to the one that counts usage. A script that got in
 * with somebody's snippet could send nothing anywhere else. The page's head can't say it: only now are the
 * addresses known.
 */
export const limitConnections = (analytics?: string): void => {
  const policy = document.createElement('meta');
  policy.httpEquiv = 'Content-Security-Policy';
  const places = [QUESTIONS, appConfig.baseUrl, appConfig.whisper.wsUrl, analytics].flatMap(originOf);
  policy.content = `connect-src data: blob: ${places.join(' ')}`;
  document.head.append(policy);
};
