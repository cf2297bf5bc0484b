const said = new Set<string>();

/** For calls that mean nothing on this desktop: one line in the log, and the program goes on. */
export const sayOnce = (what: string): void => {
  if (said.has(what)) return;
  said.add(what);
  console.warn(`[desktop] ${what}`);
};
