/** What the user and the company have left for AI commands, as this window knows it. */
import { getCompanyCredits, getUserCredits } from '#renderer/foundation/actions/creditActions.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import type { CreditsSliceState } from '#renderer/foundation/slices/creditsReducer.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import type { Id, SessionProfile } from '#shared/records.ts';

export interface Balances {
  user: number;
  company: number;
  hasCompany: boolean;
  /** Also true as long as nobody could tell: then the service decides. */
  hasCredits: boolean;
}

const stored = (...keys: string[]): string | undefined =>
  keys.map((key) => authService.getLocalStorageItem(key)).find(Boolean) ?? undefined;

export const balancesOf = ({ credits, creditsLoaded, companyCredits }: CreditsSliceState): Balances => {
  const user = credits.aiCredits ?? 0;
  const company = companyCredits?.aiCredits ?? 0;
  return {
    user,
    company,
    hasCompany: Boolean(companyCredits || stored('companyId', 'company_id')),
    hasCredits: !creditsLoaded || user > 0 || company > 0,
  };
};

const companyOf = (profile: SessionProfile): Id | undefined =>
  (profile.companyId ?? (profile.company as { id?: Id } | null | undefined)?.id ?? undefined) as
    | Id
    | undefined;

export const fetchCredits = (): AppThunk => async (dispatch) => {
  const profile = (await ask('syncSessionProfile')) ?? {};
  const userId = stored('userId', 'id') ?? profile.id;
  const ofProfile = companyOf(profile);
  const companyId = stored('companyId', 'company_id') ?? ofProfile;
  const isMember = companyId !== undefined && Number(companyId) === Number(ofProfile);
  await Promise.all([
    userId && dispatch(getUserCredits(userId)),
    isMember && dispatch(getCompanyCredits(companyId)),
  ]);
};
