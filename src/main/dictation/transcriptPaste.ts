/** Brings a transcript into the application that had the keyboard when the key was let go. */
import type { NativeHelper } from '#main/helper/nativeHelper.ts';
import { logger } from '#main/log.ts';
import { WindowChangedError } from '#main/output/strokeErrors.ts';
import type { PasteDoor } from '#main/paste/pasteDoor.ts';
import {
  areDifferentWindows,
  type ForegroundWindow,
  type ForegroundWindowRef,
} from '#main/ports/foregroundWindow.ts';
import type { ShowNotification } from '#main/ports/notifications.ts';
import { mainText } from '#main/translate.ts';
import { pause } from '#shared/pause.ts';
import type { MainErrorReport } from '#shared/records.ts';

const log = logger('whisperPaste');

const SAME_TEXT_MS = 700;
/** Who speaks on after a longer pause may have typed something else by then. */
const IN_A_ROW_MS = 20_000;
/** On a busy computer applications take over 100 ms to answer. */
const CARET_WITHIN_MS = 300;
const AFTER_RELEASE_MS = 80;
const AFTER_FORCED_RELEASE_MS = 180;

/** Scripts that write sentences without blanks between them. */
const WITHOUT_BLANKS = /^[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u;

/** Nothing tells whether the keys arrive, so none are pressed: the text stays on the clipboard. */
class ProtectedTargetError extends WindowChangedError {
  override message = 'the application in front has more rights than the program';
}

export interface TranscriptPasteNeeds {
  platform: NodeJS.Platform;
  door: Pick<PasteDoor, 'paste'>;
  foreground: Pick<ForegroundWindow, 'captureForegroundWindow'>;
  native: Pick<NativeHelper, 'send'>;
  /** Our keys don't reach the application in front. */
  targetRefusesInput(): boolean;
  /** The chord was let go by us, which takes the desktop a moment longer. */
  wasEndedByUs(): boolean;
  /** Null where the application doesn't tell. */
  readTextBeforeCaret(characters: number): Promise<string | null>;
  /** Grows with each key and click of the user's. */
  touches(): number;
  hideOverlay(): void;
  showNotification: ShowNotification;
  reportError(report: MainErrorReport): void;
}

export const createTranscriptPaste = (needs: TranscriptPasteNeeds) => {
  const { platform, door, native, hideOverlay } = needs;
  let target: ForegroundWindowRef | null | undefined;
  let last = { text: '', at: Number.NEGATIVE_INFINITY };
  let chain: Promise<void> = Promise.resolve();
  let running = 0;

  /** The user's hand may still be on the chord: with it, the paste keys would mean something else. */
  const letGoOfKeys = async () => {
    if (needs.targetRefusesInput()) throw new ProtectedTargetError();
    const command = { linux: 'release-keys-for-paste', win32: 'force-release' }[platform as string];
    if (!command || !native.send(command)) return;
    await pause(platform === 'linux' && needs.wasEndedByUs() ? AFTER_FORCED_RELEASE_MS : AFTER_RELEASE_MS);
  };

  let pasted: {
    into: ForegroundWindowRef | null | undefined;
    at: number;
    touches: number;
    endsInWord: boolean;
  } | null = null;
  /** Two dictations in a row are sentences of one text. */
  const apartFromLast = async (text: string, into: ForegroundWindowRef | null | undefined) => {
    const isNext =
      pasted?.endsInWord &&
      Date.now() - pasted.at < IN_A_ROW_MS &&
      !areDifferentWindows(pasted.into ?? null, into ?? null) &&
      /^[\p{L}\p{N}"'“„«(¿¡]/u.test(text) &&
      !WITHOUT_BLANKS.test(text);
    if (!isNext) return text;
    const asked = needs.readTextBeforeCaret(1).catch(() => null);
    const before = await Promise.race([asked, pause(CARET_WITHIN_MS).then(() => null)]);
    // Who has typed since knows what stands there.
    const isWordEnd = before === null ? needs.touches() === pasted!.touches : /\S$/.test(before);
    return isWordEnd ? ` ${text}` : text;
  };

  const paste = async (text: string, into: ForegroundWindowRef | null | undefined) => {
    if (text === last.text && Date.now() - last.at < SAME_TEXT_MS) {
      log.info('DUPLICATE dropped (identical text within 700ms)');
      return;
    }
    last = { text, at: Date.now() };
    hideOverlay();
    const result = await door.paste({
      pieces: [{ text: await apartFromLast(text, into) }],
      ...(into === undefined ? {} : { target: into }),
      whenBusy: 'wait',
      keepWhenRefused: true,
      clearWay: letGoOfKeys,
    });
    pasted = result.pasted
      ? { into, at: Date.now(), touches: needs.touches(), endsInWord: /\S$/.test(text) }
      : null;
    if (result.pasted) return;
    log.warn(`not pasted: ${result.reason}`);
    needs.showNotification(
      mainText('mainProcess.pasteUnavailableTitle'),
      mainText('mainProcess.pasteUnavailableBody'),
    );
    if (result.reason === 'paste_error')
      needs.reportError({
        error: result.error,
        from: 'whisper-paste-failed',
        metadata: { platform, textLength: text.length },
      });
  };

  return {
    /** The key is up: whatever has the keyboard now gets the text, however long it takes. */
    noteTarget() {
      target = needs.foreground.captureForegroundWindow();
    },
    isPasting: () => running > 0,
    /** One after the other; never fails. */
    paste(text: string): Promise<void> {
      const into = target;
      running += 1;
      chain = chain
        .then(() => paste(text, into))
        .catch((error) => log.error('transcript:', error))
        .finally(() => {
          running -= 1;
        });
      return chain;
    },
  };
};
