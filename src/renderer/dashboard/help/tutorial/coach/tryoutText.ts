/** The text that opens in the user's own editor, with an empty first line to try the trigger on. */
import type { UserAccount } from '#renderer/foundation/account.ts';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { isAsYouTypeBasedActivation } from '#shared/activationModes.ts';
import type { RequestAnswer } from '#shared/messages.ts';
import { pause } from '#shared/pause.ts';
import type { ActivationMode, InputLanguageCategory } from '#shared/records.ts';
import type { Translate } from '#shared/translate.ts';

type TryoutOpenResult = RequestAnswer<'openTryoutInEditor'>;

/** Keeps the order of the characters around a trigger in another writing direction. */
export const isolateBidi = (text: string): string => `\u2068${text}\u2069`;

export const hotkeyLabel = (account: UserAccount | undefined, t: Translate): string =>
  appUtils.replaceAllMacCommandsForTrigger(account?.hotkey) ||
  t('tutorialModal.activateResource.yourHotkeyFallback');

/** These editors show the line above from the wrong side, whatever the program's language is. */
const RIGHT_TO_LEFT_LINES = new Map<InputLanguageCategory | null, (key: string) => string>([
  ['arabic', (key) => `اكتب ${key} في السطر الفارغ في الأعلى وسيتوسّع فوراً — يعمل في كل تطبيق.`],
  ['hebrew', (key) => `הקלד ${key} בשורה הריקה למעלה והוא יתרחב מיד — עובד בכל אפליקציה.`],
]);

export const buildTryoutFileContent = ({
  key,
  t,
  activationMode,
  user,
  detectedCat,
}: {
  key: string;
  t: Translate;
  activationMode: ActivationMode;
  user: UserAccount | undefined;
  detectedCat: InputLanguageCategory | null;
}): string => {
  if (!isAsYouTypeBasedActivation(activationMode))
    return t('tutorialModal.activateResource.tryRealFileHotkey', { key, hotkey: hotkeyLabel(user, t) });
  const text = t('tutorialModal.activateResource.tryRealFileInline', { trigger: isolateBidi(key) });
  const ownLine = RIGHT_TO_LEFT_LINES.get(detectedCat);
  return ownLine ? `${text}\n\u200f${ownLine(key)}` : text;
};

/** Whoever doesn't answer in time has most likely opened the file. */
export const askToOpenTryout = async (
  open: (content: string) => Promise<unknown>,
  content: string,
  withinMs: number,
): Promise<TryoutOpenResult> => {
  const late = pause(withinMs).then(
    () => ({ ok: true, via: 'unknown', unconfirmed: true, reason: 'no-answer' }) as const,
  );
  const answer = await Promise.race([open(content), late]);
  if (typeof answer === 'boolean') return { ok: answer, via: 'shell' };
  if (typeof answer === 'object' && answer) return answer as TryoutOpenResult;
  return { ok: false, via: 'none', reason: 'no-answer-value' };
};
