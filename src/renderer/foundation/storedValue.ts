/** Small marks in the page's storage. A storage that fails never breaks what asks it. */

/** Undefined when the storage can't be read, null when it holds nothing. */
export const readStored = (key: string, storage: Storage = localStorage): string | null | undefined => {
  try {
    return storage.getItem(key);
  } catch {
    return undefined;
  }
};

/** Answers whether the value is kept. */
export const writeStored = (key: string, value: string, storage: Storage = localStorage): boolean => {
  try {
    storage.setItem(key, value);
    return true;
  } catch {
    return false;
  }
};

export const removeStored = (key: string, storage: Storage = localStorage): void => {
  try {
    storage.removeItem(key);
  } catch {
    // It stays, as everything else there does.
  }
};

/** The key of what belongs to one user of this computer. */
export const keyOfUser = (key: string, userId: string | number | null | undefined): string =>
  userId ? `${key}:${userId}` : key;
