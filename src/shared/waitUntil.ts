/** Asks `test` at once and then every `everyMs`; answers false when it did not hold within `limitMs`. */
export const waitUntil = async (
  test: () => boolean | Promise<boolean>,
  everyMs: number,
  limitMs: number,
): Promise<boolean> => {
  const end = Date.now() + limitMs;
  for (;;) {
    if (await test()) return true;
    const left = end - Date.now();
    if (left <= 0) return false;
    await new Promise((resolve) => setTimeout(resolve, Math.min(everyMs, left)));
  }
};
