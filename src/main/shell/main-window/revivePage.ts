const PAUSE_MS = 500;
const MOST = 3;
const WITHIN_MS = 60_000;

/** For a page that has crashed: loads it anew, but not for ever when it crashes each time. */
export const revivePage = (reload: () => void) => {
  let revivals: number[] = [];
  return (): void => {
    const now = Date.now();
    revivals = revivals.filter((at) => now - at < WITHIN_MS);
    if (revivals.length >= MOST) return;
    revivals.push(now);
    setTimeout(reload, PAUSE_MS);
  };
};
