/** What follows from the Accessibility permission as it is read each second. */

/** A helper that needs the permission is started again after these waits, once it is there. */
const RETRY_DELAYS_MS = [2000, 4000, 8000, 16_000, 32_000, 60_000];

export interface PermissionRetry {
  attempts: number;
  nextAttemptAt: number;
}
export const NO_RETRY: PermissionRetry = { attempts: 0, nextAttemptAt: 0 };

interface TrustTick {
  now: number;
  permissionRetry: PermissionRetry;
  trusted: unknown;
  /** Null before the first reading. */
  prevTrusted: boolean | null;
  helperNeedsPermission: boolean;
  helperAlive: boolean;
  respawnScheduled: boolean;
  matcherTapLive: boolean;
}

export const decideOnTrustTick = (tick: TrustTick) => {
  const { now, prevTrusted, helperAlive } = tick;
  const trusted = tick.trusted === true;
  const changed = trusted ? 'granted' : 'revoked';
  const transition = prevTrusted === null ? 'initial' : prevTrusted === trusted ? 'unchanged' : changed;

  let permissionRetry = trusted ? tick.permissionRetry : NO_RETRY;
  const { attempts, nextAttemptAt } = permissionRetry;
  const delay = RETRY_DELAYS_MS[attempts];
  const respawnHelper =
    trusted &&
    tick.helperNeedsPermission &&
    !helperAlive &&
    !tick.respawnScheduled &&
    delay !== undefined &&
    now >= nextAttemptAt;
  if (respawnHelper) permissionRetry = { attempts: attempts + 1, nextAttemptAt: now + delay };

  const revoked = transition === 'revoked';
  return {
    permissionRetry,
    transition,
    /** A live event tap without the permission would hold up the whole Mac. */
    relaunchApp: revoked && tick.matcherTapLive,
    killHelper: revoked && helperAlive,
    respawnHelper,
  } as const;
};
