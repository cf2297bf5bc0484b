import type { SafeStorage } from 'electron';

/** The system's key ring is not connected here. */
const unavailable = () => {
  throw new Error('There is no key ring');
};

export const safeStorage = {
  isEncryptionAvailable: () => false,
  encryptString: unavailable,
  decryptString: unavailable,
} satisfies Partial<SafeStorage>;
