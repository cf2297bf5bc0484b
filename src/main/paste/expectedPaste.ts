/** What the user types on from their choice in a window of ours on: it belongs behind the text that is to come. */
import type { Output } from '#main/output/output.ts';
import type { ForegroundWindow } from '#main/ports/foregroundWindow.ts';
import type { PasteOrigin } from '#shared/records.ts';
import { isWordIn, type WordInPlace } from './capturedWords.ts';
import type { FocusHandBack } from './focusHandBack.ts';
import type { PasteTargets } from './pasteTargets.ts';
import type { TypedOn, TypedOnWatch } from './typedOn.ts';

const EXPECTED_MS = 5000;

export interface TypedForPaste {
  /** What the user types on there; null where nobody can tell what it is. */
  typedOn: TypedOn | null;
  /** What our window still got of it after the user's choice. */
  missed: string;
  /** The beginning of `typedOn` that our window has got. */
  early: string;
}

interface Needs {
  /** X11 only: elsewhere the program can't tell which keys were typed on. */
  typing?: Pick<TypedOnWatch, 'since' | 'afterChoice'> | undefined;
  output: Pick<Output, 'holdKeysUntil'>;
  windows: ForegroundWindow;
  targets: Pick<PasteTargets, 'pasteTargetSlotFor'>;
  focus: Pick<FocusHandBack, 'hasLeft'>;
}

export const createExpectedPaste = ({ typing, output, windows, targets, focus }: Needs) => {
  let early: { text: string; read: TypedOn } | null = null;
  /** Whoever has typed more there has gone back to it meanwhile. Behind a word all of it is taken back. */
  const takeEarly = (behindWord: boolean) => {
    const { text = '', read } = early ?? {};
    early = null;
    const typed = read?.() ?? '';
    return typed === text || (behindWord && typed.startsWith(text)) ? text : '';
  };

  let expected: (TypedForPaste & { at: number }) | null = null;
  return {
    /**
     * What was typed into the application before our window had the keyboard, and has been given to the window: the next
     * paste takes it away there. `read` answers what was typed there since the hotkey.
     */
    noteTypedEarly(text: string, read: TypedOn): void {
      early = { text, read };
    },
    /** To be called at the user's choice. `missed` reads what our window got after it. */
    expect(origin: PasteOrigin, replaces?: WordInPlace, missed = typing?.afterChoice): void {
      const { target } = targets.pasteTargetSlotFor(origin);
      if (!typing || origin === 'window' || target === null) return;
      // It may have been cancelled since.
      if (expected && performance.now() - expected.at < EXPECTED_MS) return;
      const word = isWordIn(windows, target, replaces) ? replaces : null;
      const typedEarly = takeEarly(word !== null);
      const typedSince = word ? word.typedOn : typing.since(target);
      const withEarly: TypedOn = () => {
        const typed = typedSince();
        return typeof typed === 'string' ? typedEarly + typed : typed;
      };
      output.holdKeysUntil(() => focus.hasLeft() || windows.foregroundIsExactWindow(target) !== false);
      expected = {
        typedOn: word ? typedSince : withEarly,
        // Whatever comes later is held.
        missed: missed?.() ?? '',
        early: typedEarly,
        at: performance.now(),
      };
    },
    /** For the paste that begins now, or is dropped. */
    take(): TypedForPaste {
      const { typedOn = null, missed = '', early = '' } = expected ?? {};
      expected = null;
      return { typedOn, missed, early };
    },
  };
};
