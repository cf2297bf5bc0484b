/** What the windows are told of the helper. Only Windows shows it: elsewhere it is always well. */
import type { HelperHealth } from '#shared/records.ts';

interface Signs {
  platform: NodeJS.Platform;
  ready: boolean;
  binaryMissing: boolean;
  hookRefusedCode: number | null;
  gaveUp: boolean;
  recovering: boolean;
}

export const helperHealthFor = (signs: Signs): HelperHealth => {
  const { platform, ready, binaryMissing, hookRefusedCode, gaveUp, recovering } = signs;
  if (platform !== 'win32' || ready) return { state: 'ok', errorCode: null };
  if (binaryMissing) return { state: 'missing', errorCode: null };
  if (gaveUp) return { state: 'blocked', errorCode: hookRefusedCode };
  if (recovering || hookRefusedCode !== null) return { state: 'recovering', errorCode: hookRefusedCode };
  return { state: 'ok', errorCode: null };
};

export const sameHelperHealth = (a: HelperHealth | null, b: HelperHealth | null): boolean =>
  a !== null && b !== null && a.state === b.state && a.errorCode === b.errorCode;

/** The system's own code for a refused hook, as a whole number; null when it is none. */
export const hookErrorCode = (error: unknown): number | null => {
  const isText = typeof error === 'string' && error.trim() !== '';
  const code = typeof error === 'number' || isText ? Number(error) : Number.NaN;
  return Number.isFinite(code) && code >= 0 ? Math.trunc(code) : null;
};
