import TextField from '@mui/material/TextField';
import { type RefObject, useEffect, useRef } from 'react';
import { windowBridge } from '#renderer/foundation/bridge.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { visuallyHidden } from '#renderer/ui/visuallyHidden.ts';
import type { CommandController } from './commandController.ts';
import type { CommandWindowState } from './commandWindowState.ts';

/**
 * Behind a command that runs at once people type on as if they were in their document. Until they turn to the window, by
 * a click or with Tab, every key is meant for the field that takes it.
 */
export const useTypingOn = (opening: unknown, isWanted: boolean) => {
  const field = useRef<HTMLTextAreaElement>(null);
  const hasTurned = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new opening begins anew
  useEffect(() => {
    hasTurned.current = false;
    field.current?.focus();
  }, [opening]);
  useEffect(() => {
    const turn = ({ target }: PointerEvent) => {
      if (target !== field.current) hasTurned.current = true;
    };
    window.addEventListener('pointerdown', turn, true);
    return () => window.removeEventListener('pointerdown', turn, true);
  }, []);

  return {
    field,
    /** Answers whether the key is typed into the field, which may not have had the keyboard yet. */
    takes({ key }: KeyboardEvent): boolean {
      if (key === 'Tab') hasTurned.current = true;
      if (!isWanted || hasTurned.current) return false;
      if (document.activeElement === document.body) field.current?.focus();
      return document.activeElement === field.current;
    },
  };
};

interface Props {
  field: RefObject<HTMLTextAreaElement | null>;
  state: CommandWindowState;
  controller: CommandController;
}

/** Out of sight until something is typed. */
export const TypedOn = ({ field, state: { typedOn, phase }, controller }: Props) => {
  const t = useTranslate();
  const isMacOs = windowBridge()?.isMacOs === true;
  const waits = phase !== 'running';
  return (
    <TextField
      multiline
      fullWidth
      maxRows={3}
      inputRef={field}
      label={t('aiCommand.typedOn')}
      helperText={waits && t(isMacOs ? 'aiCommand.pressCmdEnter' : 'aiCommand.pressCtrlEnter')}
      value={typedOn}
      onChange={({ target, nativeEvent }) => {
        controller.typeOn(target.value);
        controller.setComposing((nativeEvent as InputEvent).isComposing);
      }}
      onCompositionStart={() => controller.setComposing(true)}
      onCompositionEnd={() => controller.setComposing(false)}
      onKeyDown={(event) => {
        // An accent without an input method: its letter is still to come.
        if (event.key === 'Dead') controller.setComposing(true);
        if (event.key !== 'Enter' || !(isMacOs ? event.metaKey : event.ctrlKey)) return;
        event.preventDefault();
        controller.next();
      }}
      slotProps={{ htmlInput: { dir: 'auto', spellCheck: false } }}
      sx={typedOn ? undefined : visuallyHidden}
    />
  );
};
