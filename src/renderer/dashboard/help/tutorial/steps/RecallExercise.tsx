/** A saved text is offered to whoever writes its first words. */
import Box from '@mui/material/Box';
import { useEffect, useRef, useState } from 'react';
import { KeyCap } from '#renderer/ui/KeyCap.tsx';
import type { Translate } from '#shared/translate.ts';
import type { RecallDemo } from '#shared/tutorial/demoCatalogue.ts';
import { recallOffers } from '#shared/tutorial/recallOffers.ts';
import { LessonInput } from './LessonInput.tsx';
import type { TryState } from './SuggestionsTryField.tsx';
import { useLessonKeys, useOncePerVisit } from './useLessonKeys.ts';

interface Props {
  t: Translate;
  demo: RecallDemo;
  disabled?: boolean;
  onState(state: TryState): void;
  onEvent(event: string, properties?: object): void;
}

export const RecallExercise = ({ t, demo, disabled = false, onState, onEvent }: Props) => {
  const [text, setText] = useState('');
  const [rest, setRest] = useState<'accepted' | 'dismissed' | null>(null);
  const [composing, setComposing] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  const { once } = useOncePerVisit(onEvent);
  const isOffered = !disabled && !rest && !composing && recallOffers(text, demo.value, demo.name);

  useEffect(() => {
    if (!disabled) field.current?.focus();
  }, [disabled]);
  useEffect(
    () => onState({ accepted: rest === 'accepted', popupOpen: isOffered }),
    [onState, rest, isOffered],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: told when it shows, with the length of that moment
  useEffect(() => {
    if (isOffered) once('tutorial_recall_chip_shown', { typed_length: text.length });
  }, [isOffered]);

  const keys = useLessonKeys(isOffered, {
    Tab() {
      onEvent('tutorial_recall_accepted', { typed_length: text.length });
      setText(demo.value);
      setRest('accepted');
    },
    Escape() {
      setRest('dismissed');
      onEvent('tutorial_recall_dismissed');
    },
  });
  return (
    <Box sx={{ position: 'relative' }}>
      <LessonInput
        ref={field}
        done={rest === 'accepted'}
        aria-label={t('tutorialModal.recall.title')}
        placeholder={t('tutorialModal.aiTyping.lesson.placeholder')}
        disabled={disabled}
        value={text}
        onChange={({ target }) => {
          setText(target.value);
          setRest(null);
          if (target.value) once('tutorial_recall_typing_started');
        }}
        {...keys}
        onCompositionStart={() => {
          setComposing(true);
          keys.onCompositionStart();
        }}
        onCompositionEnd={() => {
          setComposing(false);
          keys.onCompositionEnd();
        }}
      />
      {isOffered && (
        <Box
          aria-hidden
          sx={{
            position: 'absolute',
            insetInlineEnd: 12,
            top: 11,
            display: 'flex',
            alignItems: 'center',
            gap: 1,
            px: 1.25,
            height: 34,
            borderRadius: '99px',
            border: 1,
            borderColor: 'divider',
            bgcolor: 'background.paper',
            boxShadow: 2,
          }}
        >
          ⚡ <b>{demo.name}</b> <KeyCap>Tab</KeyCap>
        </Box>
      )}
    </Box>
  );
};
