/** The one line that says how dictation stands. */
import type { TextIn, TextKey } from '#shared/translationTable.ts';
import type { SpeechStatus } from '#shared/tutorial/speechRules.ts';
import { verdictOfCode } from '#shared/tutorial/speechRules.ts';
import { type SpeechLessonState, verdictOf } from '../coach/speechLesson.ts';

export interface SpeechLine {
  key?: TextKey;
  /** The overlay's own words, in place of a text. */
  message?: string;
  tone: 'plain' | 'tip' | 'warning';
}

type Name = TextIn<'tutorialModal.aiSpeech'>;

const BY_STATUS: Partial<Record<SpeechStatus, Name>> = {
  success: 'statusSuccess',
  listening: 'statusListening',
  starting: 'statusStarting',
  processing: 'statusProcessing',
};

const line = (name: Name, tone: SpeechLine['tone'] = 'warning'): SpeechLine => ({
  key: `tutorialModal.aiSpeech.${name}`,
  tone,
});

export const speechLine = (state: SpeechLessonState): SpeechLine => {
  const { status, failure, helper, micPermission, keysHeldInVain } = state;
  const verdict = verdictOf(state);
  if (verdict === 'helperBlocked' && helper === 'missing')
    return { key: 'profile.aiSpeechHelperMissing', tone: 'warning' };
  if (verdict) return line(verdict);
  if (status === 'error' || status === 'noResult') {
    if (failure?.message) return { message: failure.message, tone: 'warning' };
    return line(verdictOfCode(failure?.code) ?? 'noResult');
  }
  const name = BY_STATUS[status];
  if (name) return line(name, 'tip');
  if (micPermission === 'denied' || micPermission === 'restricted') return line('micStatusDenied');
  if (helper === 'recovering') return { key: 'profile.aiSpeechRecovering', tone: 'warning' };
  return keysHeldInVain ? line('keysNoStart') : line('creditsNote', 'plain');
};
