import Box from '@mui/material/Box';
import { alpha } from '@mui/material/styles';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { TypedChange } from '../coach/practice.ts';
import { useTutorial } from './useTutorial.ts';

const FLASH_MS = 700;

interface Props {
  done: boolean;
  /** The text in the field is not what was asked for. */
  dimmed: boolean;
  onChanged(length: number): void;
}

/** The page must not own the text: the program deletes and pastes there as in any application. */
export const PracticeInput = ({ done, dimmed, onChanged }: Props) => {
  const t = useTranslate();
  const { field, typed, handleNext } = useTutorial();
  const element = useRef<HTMLTextAreaElement>(null);
  const [flash, setFlash] = useState(false);

  const attach = useEffectEvent(() => {
    field.attach(element.current);
    field.focus();
  });
  useEffect(() => {
    attach();
    return () => field.attach(null);
  }, [field]);
  useEffect(() => {
    if (!done) return;
    setFlash(true);
    const timer = setTimeout(() => setFlash(false), FLASH_MS);
    return () => clearTimeout(timer);
  }, [done]);

  const changed = (change: TypedChange = {}) => {
    typed(change);
    onChanged(field.text().trim().length);
  };
  return (
    <Box
      component="textarea"
      ref={element}
      rows={2}
      dir="auto"
      spellCheck={false}
      autoCapitalize="off"
      autoComplete="off"
      aria-label={t('tutorialModal.activateResource.exercise.title')}
      aria-describedby="tutorial-title"
      placeholder={t('tutorialModal.activateResource.exercise.placeholder')}
      onInput={(event) => {
        const { inputType, isComposing } = event.nativeEvent as InputEvent;
        changed({ pasted: inputType === 'insertFromPaste', composing: isComposing });
      }}
      onCompositionEnd={() => changed()}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
        event.preventDefault();
        if (done) handleNext();
      }}
      sx={({ palette }) => ({
        display: 'block',
        width: '100%',
        height: 112,
        p: 2,
        resize: 'none',
        outline: 'none',
        font: 'inherit',
        fontSize: '2rem',
        lineHeight: 1.5,
        color: dimmed ? 'text.secondary' : 'text.primary',
        bgcolor: 'action.hover',
        border: 2,
        borderColor: done ? 'success.main' : 'primary.main',
        borderRadius: '16px',
        boxShadow: flash ? `0 0 0 8px ${alpha(palette.success.main, 0.3)}` : 'none',
        transition: 'box-shadow 420ms',
        '@media (prefers-reduced-motion: reduce)': { transition: 'none' },
        '&::placeholder': { color: 'text.secondary', opacity: 0.8 },
      })}
    />
  );
};
