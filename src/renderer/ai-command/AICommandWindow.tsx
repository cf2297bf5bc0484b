import Box from '@mui/material/Box';
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useSelector } from 'react-redux';
import { applyCreditsState } from '#renderer/foundation/actions/creditActions.ts';
import { listen } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useWindowStore } from '#renderer/foundation/storeHooks.ts';
import { balancesOf, fetchCredits } from './balances.ts';
import { CommandFooter } from './CommandFooter.tsx';
import { CommandHeader } from './CommandHeader.tsx';
import { EnhanceCommand, SavedCommand } from './CommandText.tsx';
import { type CommandController, createCommandController } from './commandController.ts';
import { LeftOver, RunOutcome } from './RunOutcome.tsx';
import type { CommandWindowSlices } from './store.ts';
import { TextPreview } from './TextPreview.tsx';
import { TypedOn, useTypingOn } from './TypedOn.tsx';

/** What has a use of its own for Enter. */
const HAS_ENTER =
  'input, textarea, select, button, a, [contenteditable="true"], [role="textbox"], [role="radio"], [role="menuitem"], [role="dialog"]';

const useKeys = (controller: CommandController, isTypedOn: (event: KeyboardEvent) => boolean) => {
  const latest = useRef(isTypedOn);
  latest.current = isTypedOn;
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const isForDocument = latest.current(event);
      if (event.isComposing || event.keyCode === 229) return;
      if (event.key === 'Escape') {
        event.preventDefault();
        event.stopPropagation();
        void controller.close();
        return;
      }
      if (isForDocument) return;
      const { shiftKey, ctrlKey, metaKey, altKey, target } = event;
      if (event.key !== 'Enter' || event.repeat || shiftKey || ctrlKey || metaKey || altKey) return;
      if (event.defaultPrevented || (target instanceof Element && target.closest(HAS_ENTER))) return;
      event.preventDefault();
      event.stopPropagation();
      controller.next();
    };
    window.addEventListener('keydown', onKeyDown, true);
    return () => window.removeEventListener('keydown', onKeyDown, true);
  }, [controller]);
};

/** While keys are held for the window, it may seem to have lost them. */
const LEFT_AFTER_MS = 300;

const useLeaving = (controller: CommandController) =>
  useEffect(() => {
    const look = () => setTimeout(() => !document.hasFocus() && controller.noteLeft(), LEFT_AFTER_MS);
    window.addEventListener('blur', look);
    return () => window.removeEventListener('blur', look);
  }, [controller]);

const useMessages = (controller: CommandController) => {
  const dispatch = useAppDispatch();
  useEffect(() => {
    const readCredits = () => void dispatch(fetchCredits());
    const ends = [
      listen('AICommandWindowData', (data) => {
        // It may still lie on the button that closed the window the last time, where Enter would do it again.
        if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
        void controller.load(data);
      }),
      listen('aiCommandWindowLeft', controller.leave),
      listen('relayCreditsRefresh', readCredits),
      listen('CreditsState', (state) => dispatch(applyCreditsState(state))),
    ];
    readCredits();
    return () => {
      for (const end of ends) end();
      controller.leave();
    };
  }, [controller, dispatch]);
};

/** Shows the marked text and what an AI command makes of it, before it takes the text's place. */
const AICommandWindow = () => {
  const store = useWindowStore();
  const [controller] = useState(() => createCommandController(store as never));
  const state = useSyncExternalStore(controller.subscribe, controller.state);
  const balances = balancesOf(useSelector(({ creditsReducer }: CommandWindowSlices) => creditsReducer));
  const { record, phase, selection, leftOver } = state;
  const typesOn = record?.isImmediate === true && selection !== null;
  const typing = useTypingOn(record, typesOn);
  useKeys(controller, typing.takes);
  useLeaving(controller);
  useMessages(controller);

  return (
    <Box
      className="AICommandWindow"
      sx={{
        appRegion: 'drag',
        display: 'flex',
        flexDirection: 'column',
        gap: 2,
        height: '100vh',
        p: 2.5,
        border: 1,
        borderColor: 'divider',
        '& main, & footer': { appRegion: 'no-drag' },
      }}
    >
      <CommandHeader record={record} onClose={() => void controller.close()} />
      <Box
        component="main"
        sx={{ display: 'flex', flexDirection: 'column', gap: 2, flex: 1, minHeight: 0, overflowY: 'auto' }}
      >
        {record?.isEnhance && (
          <EnhanceCommand
            text={state.enhanceText}
            onChange={controller.setEnhanceText}
            onRun={() => void controller.run()}
            opening={record}
            busy={phase === 'running'}
            quickActionsLocked={state.hasRun}
          />
        )}
        {record && !record.isEnhance && <SavedCommand command={record.command} />}
        <TextPreview phase={phase} selection={state.selection} answer={state.answer} />
        {typesOn && <TypedOn field={typing.field} state={state} controller={controller} />}
        <RunOutcome state={state} balances={balances} />
        {leftOver && <LeftOver text={leftOver} onCopy={() => void controller.copyLeftOver()} />}
      </Box>
      <CommandFooter state={state} balances={balances} controller={controller} />
    </Box>
  );
};

export default AICommandWindow;
