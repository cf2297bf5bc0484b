/** Dictation goes on when the side that pays for it has run dry and the other one has not. */
import { useEffect, useReducer } from 'react';
import { useSelector } from 'react-redux';
import { getCompanyCredits, getUserCredits } from '#renderer/foundation/actions/creditActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import type { CreditsSliceState } from '#renderer/foundation/slices/creditsReducer.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import {
  type BillingOwner,
  getSpeechCreditSelection,
  SPEECH_SOURCE_CHANGED,
  SPEECH_SOURCE_KEY,
  setSpeechCreditSelection,
  speechIdentity,
} from './speechCreditSource.ts';

type WithCredits = { creditsReducer: CreditsSliceState };

/** Null: everything stays as it is, also when both are empty. */
export const nextSpeechOwner = (
  owner: BillingOwner,
  personal: number,
  company: number,
): BillingOwner | null => {
  if (owner === 'company' && company <= 0 && personal > 0) return 'user';
  if (owner === 'user' && personal <= 0 && company > 0) return 'company';
  return null;
};

/** Who pays now, as the account's choice stands in the windows' common storage. */
export const useSpeechOwner = (): BillingOwner => {
  const account = useShared((state) => state.usersReducer.user);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const onStorage = ({ key }: StorageEvent) => key === SPEECH_SOURCE_KEY && redraw();
    window.addEventListener(SPEECH_SOURCE_CHANGED, redraw);
    window.addEventListener('storage', onStorage);
    return () => {
      window.removeEventListener(SPEECH_SOURCE_CHANGED, redraw);
      window.removeEventListener('storage', onStorage);
    };
  }, []);
  return getSpeechCreditSelection(account).billingOwner;
};

export const useSpeechCreditAutoSwitch = (): void => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const account = useShared((state) => state.usersReducer.user);
  const { credits, creditsLoaded, companyCredits } = useSelector(
    ({ creditsReducer }: WithCredits) => creditsReducer,
  );
  const owner = useSpeechOwner();
  const { companyId } = speechIdentity(account ?? {});
  const userId = account?.id;

  useEffect(() => {
    if (!userId || !companyId) return;
    void dispatch(getUserCredits(userId));
    void dispatch(getCompanyCredits(companyId));
  }, [dispatch, userId, companyId]);

  const isKnown = creditsLoaded && String(companyCredits?.companyId) === String(companyId);
  const next =
    userId && companyId && isKnown
      ? nextSpeechOwner(owner, credits.aiSpeechCredits ?? 0, companyCredits?.aiSpeechCredits ?? 0)
      : null;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each switch is made and told once
  useEffect(() => {
    if (!next) return;
    setSpeechCreditSelection({ ...speechIdentity(account), billingOwner: next });
    const message = t(`companySpeech.switchedTo${next === 'user' ? 'Personal' : 'Company'}`);
    dispatch(setSnackbarMessage(message, 'info'));
    void ask('showOsNotification', { title: 'Tandrivel Raradi', message });
  }, [next]);
};
