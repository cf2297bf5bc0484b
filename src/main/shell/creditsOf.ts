import type { CreditsState, SessionProfile } from '#shared/records.ts';

/** The names under which the account record keeps the balances. */
const ACCOUNT_FIELDS = {
  userAiCredits: 'aiCredits',
  companyAiCredits: 'companyAiCredits',
  aiSpeechCredits: 'aiSpeechCredits',
  companyAiSpeechCredits: 'companyAiSpeechCredits',
} as const;

const BALANCES = Object.keys(ACCOUNT_FIELDS) as (keyof CreditsState)[];

const amount = (value: unknown): number | null => {
  if (value === null || value === undefined) return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
};

const stateOf = (read: (balance: keyof CreditsState) => unknown): CreditsState =>
  Object.fromEntries(BALANCES.map((balance) => [balance, amount(read(balance))])) as unknown as CreditsState;

/** The balances that an account record brings along; nothing when it brings none. */
export const creditsOf = ({ credits }: SessionProfile): CreditsState | null => {
  const state = stateOf((balance) => credits?.[ACCOUNT_FIELDS[balance]]);
  return BALANCES.some((balance) => state[balance] !== null) ? state : null;
};

/** Every balance is there, null where none was given. */
export const completeCredits = (part: Partial<CreditsState>): CreditsState =>
  stateOf((balance) => part[balance]);

/** The account record with the known balances taken over. */
export const withCredits = (profile: SessionProfile, state: CreditsState): SessionProfile => {
  const known = BALANCES.filter((balance) => state[balance] !== null);
  const credits = Object.fromEntries(known.map((balance) => [ACCOUNT_FIELDS[balance], state[balance]]));
  return { ...profile, credits: { ...profile.credits, ...credits } };
};
