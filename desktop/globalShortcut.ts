export const globalShortcut = {
  unregisterAll() {},
};
