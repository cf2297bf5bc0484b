import { safeStorage } from 'electron';

/** Text that only this user of this computer can read again; null where the system keeps no keys. */
export const sealSecret = (text: string): string | null => {
  try {
    return safeStorage.isEncryptionAvailable() ? safeStorage.encryptString(text).toString('base64') : null;
  } catch {
    return null;
  }
};

export const openSecret = (sealed: string): string | null => {
  try {
    return safeStorage.decryptString(Buffer.from(sealed, 'base64'));
  } catch {
    return null;
  }
};
