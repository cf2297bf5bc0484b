/** What there is to spend on AI and on dictation, and who pays. */
import Box from '@mui/material/Box';
import { useEffect, useRef } from 'react';
import { useSelector } from 'react-redux';
import { getCompanyCredits, getUserCredits } from '#renderer/foundation/actions/creditActions.ts';
import { authService } from '#renderer/foundation/authService.ts';
import type { CreditsSliceState } from '#renderer/foundation/slices/creditsReducer.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import { AICreditRow } from './AICreditRow.tsx';
import { DropLabel } from './DropLabel.tsx';
import { SpeechCreditSourceSelector } from './SpeechCreditSourceSelector.tsx';
import { SpeechPricing } from './SpeechPricing.tsx';
import { SpeechState } from './SpeechState.tsx';
import {
  type SpeechCreditSelection,
  setSpeechCreditSelection,
  speechCreditCacheKey,
  speechIdentity,
} from './speechCreditSource.ts';
import { useSpeechOwner } from './speechCreditSwitch.ts';

const COMPANY_EVERY_MS = 60_000;

/** The dictation window shows it until the service tells it anew. */
const useRememberedBalance = (selection: SpeechCreditSelection, balance: number | null) => {
  const key = speechCreditCacheKey(selection);
  useEffect(() => {
    if (balance === null) return;
    try {
      authService.setLocalStorageItem(key, balance);
    } catch {
      // The kept balance is only a first look: the service tells it anew.
    }
  }, [key, balance]);
};

export const AICreditsCardWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const account = useShared((state) => state.usersReducer.user);
  const { credits, creditsLoaded, loader, companyCredits, companyCreditsLoader } = useSelector(
    ({ creditsReducer }: { creditsReducer: CreditsSliceState }) => creditsReducer,
  );
  const owner = useSpeechOwner();
  const personalElement = useRef<HTMLSpanElement>(null);
  const companyElement = useRef<HTMLSpanElement>(null);

  const identity = speechIdentity(account ?? {});
  const { userId, companyId } = identity;
  const isCompanyKnown = companyId !== null && companyCredits?.companyId === String(companyId);
  const personal = credits.aiSpeechCredits ?? 0;
  const company = companyCredits?.aiSpeechCredits ?? 0;
  const loading = loader && !creditsLoaded;

  useEffect(() => {
    if (userId) void dispatch(getUserCredits(userId));
  }, [dispatch, userId]);
  useEffect(() => {
    if (!companyId) return undefined;
    // Colleagues spend from it too.
    const read = () => void dispatch(getCompanyCredits(companyId));
    read();
    const timer = setInterval(read, COMPANY_EVERY_MS);
    window.addEventListener('focus', read);
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', read);
    };
  }, [dispatch, companyId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the choice of a company that is left behind
  useEffect(() => {
    if (userId && !companyId) setSpeechCreditSelection(identity);
  }, [userId, companyId]);

  const knownPersonal = creditsLoaded && userId ? personal : null;
  const knownCompany = isCompanyKnown ? company : null;
  useRememberedBalance(identity, knownPersonal);
  useRememberedBalance({ ...identity, billingOwner: 'company' }, knownCompany);

  return (
    <SettingsSection title={t('profile.groups.aiCredits')}>
      <AICreditRow credits={credits.aiCredits ?? 0} loading={loading} />
      <SpeechState />
      {companyId ? (
        <Box sx={{ py: 1.5 }}>
          <SpeechCreditSourceSelector
            personalCredits={personal}
            personalLoading={loading}
            personalBalanceRef={personalElement}
            companyCredits={company}
            companyLoaded={isCompanyKnown}
            companyLoading={companyCreditsLoader}
            companyBalanceRef={companyElement}
            companyName={account?.company?.name ?? ''}
            selectedOwner={owner}
            onSelect={(billingOwner) => setSpeechCreditSelection({ ...identity, billingOwner })}
            pricingDetails={<SpeechPricing />}
          />
        </Box>
      ) : (
        <AICreditRow
          label={t('profile.speechCredits')}
          info={
            <>
              <h3>{t('profile.understandingSpeechCredits')}</h3>
              <SpeechPricing />
            </>
          }
          credits={personal}
          loading={loading}
          balanceRef={personalElement}
        />
      )}
      <DropLabel balance={knownPersonal} at={personalElement} />
      <DropLabel balance={knownCompany} at={companyElement} />
    </SettingsSection>
  );
};
