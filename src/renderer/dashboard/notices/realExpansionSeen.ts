/** Whether anybody on this computer has ever expanded a snippet of their own: they need no first hints. */
const KEY = 'real_expansion_seen';

export const markRealExpansionSeen = (): void => {
  try {
    localStorage.setItem(KEY, '1');
  } catch {
    // The hints go on.
  }
};

export const realExpansionSeen = (): boolean => {
  try {
    return localStorage.getItem(KEY) === '1';
  } catch {
    return true;
  }
};
