/** Opens the quick access from anywhere. It can't be changed. */
export const QUICK_ACCESS_HOTKEY = 'Alt+C';
