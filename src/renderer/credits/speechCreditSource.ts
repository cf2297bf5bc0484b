/** Who pays for dictation: the user, or the user's company. All windows share the choice. */
import type { UserAccount } from '#renderer/foundation/account.ts';
import { authService } from '#renderer/foundation/authService.ts';
import type { Id } from '#shared/records.ts';

export const SPEECH_SOURCE_KEY = 'whisper_speech_credit_source';
/** Told within the window that changes the choice; the others see the change of the storage. */
export const SPEECH_SOURCE_CHANGED = 'speech-credit-source-changed';

export type BillingOwner = 'user' | 'company';

export interface SpeechCreditSelection {
  userId: string;
  companyId: Id | null;
  billingOwner: BillingOwner;
}

const text = (id: unknown): string => (id === null || id === undefined ? '' : String(id));

/** Windows without an account record read the stored session. */
export const speechIdentity = (account?: UserAccount | null): SpeechCreditSelection => {
  const company = account
    ? (account.company?.id ?? account.companyId ?? (account as { company_id?: Id }).company_id)
    : authService.getLocalStorageItem('companyId');
  return {
    userId: text(account ? account.id : authService.getUserId()),
    companyId: company || null,
    billingOwner: 'user',
  };
};

const storedSelection = (): Partial<SpeechCreditSelection> | null => {
  try {
    return JSON.parse(authService.getLocalStorageItem(SPEECH_SOURCE_KEY) ?? 'null');
  } catch {
    return null;
  }
};

/** A stored choice holds for the same user in the same company only. */
export const getSpeechCreditSelection = (account?: UserAccount | null): SpeechCreditSelection => {
  const identity = speechIdentity(account);
  const stored = storedSelection();
  const companyPays =
    identity.userId !== '' &&
    identity.companyId !== null &&
    stored?.userId === identity.userId &&
    text(stored.companyId) === text(identity.companyId) &&
    stored.billingOwner === 'company';
  return companyPays
    ? { ...identity, companyId: text(identity.companyId), billingOwner: 'company' }
    : identity;
};

export const setSpeechCreditSelection = (selection: SpeechCreditSelection): void => {
  authService.setLocalStorageItem(SPEECH_SOURCE_KEY, JSON.stringify(selection));
  window.dispatchEvent(new Event(SPEECH_SOURCE_CHANGED));
};

/** Where the last known balance of the paying side is kept. */
export const speechCreditCacheKey = (
  { billingOwner, companyId, userId }: SpeechCreditSelection = getSpeechCreditSelection(),
): string =>
  billingOwner === 'company'
    ? `cached_company_speech_credits:${companyId}`
    : `cached_ai_speech_credits:${userId}`;
