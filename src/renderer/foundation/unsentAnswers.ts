/**
 * What a user has answered once must not be asked again because the server was away: until it has the answer, this
 * computer keeps it beside the account.
 */
import type { Id } from '#shared/records.ts';
import type { UserAccount } from './account.ts';
import { isTransientRequestFailure } from './requestPolicy.ts';
import { keyOfUser, readStored, removeStored, writeStored } from './storedValue.ts';

const ONCE = [
  'resourcesTutorial',
  'tutorialDone',
  'telemetryConsent',
  'firstExpansionHintDismissed',
  'reviewPromptStatus',
  'language',
] as const satisfies (keyof UserAccount)[];

type Answers = Pick<UserAccount, (typeof ONCE)[number]>;

const keyOf = (userId: Id) => keyOfUser('unsentAnswers', userId);

const answersIn = (properties: object): Answers =>
  Object.fromEntries(
    Object.entries(properties).filter(([name, value]) => ONCE.includes(name as never) && value),
  );

const read = (userId: Id): Answers => {
  try {
    return answersIn(JSON.parse(readStored(keyOf(userId)) ?? '{}') ?? {});
  } catch {
    return {};
  }
};

const write = (userId: Id, answers: Answers): void => {
  if (Object.keys(answers).length > 0) writeStored(keyOf(userId), JSON.stringify(answers));
  else removeStored(keyOf(userId));
};

export const keepUntilSent = async <Reply>(
  userId: Id,
  properties: object,
  request: Promise<Reply>,
): Promise<Reply> => {
  const answers = answersIn(properties);
  const forget = () => {
    // Meanwhile there may be another answer to the same question.
    const others = Object.entries(read(userId)).filter(
      ([name, value]) => answers[name as keyof Answers] !== value,
    );
    write(userId, Object.fromEntries(others));
  };
  write(userId, { ...read(userId), ...answers });
  try {
    const reply = await request;
    forget();
    return reply;
  } catch (error) {
    if (!isTransientRequestFailure(error)) forget();
    throw error;
  }
};

/** An answer that the server has got from elsewhere holds; a language it always has, so there the choice made here does. */
const isUnknown = (account: UserAccount, name: string, value: unknown): boolean =>
  name === 'language' ? account.language !== value : !account[name as keyof Answers];

/** The answers that the server doesn't know yet. */
export const unsentAnswers = (account: UserAccount): Answers | null => {
  if (!account.id) return null;
  const unknown = Object.entries(read(account.id)).filter(([name, value]) => isUnknown(account, name, value));
  write(account.id, Object.fromEntries(unknown));
  return unknown.length > 0 ? Object.fromEntries(unknown) : null;
};
