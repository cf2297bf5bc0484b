import { useState } from 'react';
import { readSuggestFlags } from '#renderer/dashboard/expansion/triggers/suggestFlags.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { useCardTurn } from '#renderer/ui/turns.ts';
import { CardFrame } from './CardFrame.tsx';
import {
  hasSeenAiTypingIntro,
  isAiTypingIntroDeferredThisSession,
  markAiTypingIntroSeen,
} from './cardFlags.ts';

/** Says once what the suggestions are, to who has not met them in the tutorial. */
export const AiTypingIntroCard = () => {
  const t = useTranslate();
  const user = useShared((state) => state.usersReducer.user);
  const on = useShared((state) => state.generalReducer.watchResources);
  const [seenBy, setSeenBy] = useState<unknown>();
  const id = user?.id;
  const isWanted =
    Boolean(id) &&
    seenBy !== id &&
    user?.resourcesTutorial === true &&
    !hasSeenAiTypingIntro(id) &&
    !isAiTypingIntroDeferredThisSession(id);
  if (!useCardTurn('whatsNew', isWanted)) return null;

  const close = () => {
    markAiTypingIntroSeen(id);
    setSeenBy(id);
  };
  return (
    <CardFrame
      title={t('aiTypingIntro.title')}
      closeLabel={t('common.closeAria')}
      onClose={close}
      actions={
        <AppButton className="main-btn-secondary" onClick={close}>
          {t('aiTypingIntro.gotIt')}
        </AppButton>
      }
    >
      {t(
        readSuggestFlags(user).suggestions
          ? 'tutorialModal.aiTyping.descDashboard'
          : 'tutorialModal.aiTyping.descOffDashboard',
      )}
      {!on && <> {t('aiTypingIntro.masterOffNote')}</>}
    </CardFrame>
  );
};
