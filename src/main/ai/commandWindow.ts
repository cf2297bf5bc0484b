/** The window in which an AI command meets the marked text, and the way of its answer back into the document. */
import { logger } from '#main/log.ts';
import { joiningLine, withOpenStart } from '#main/output/clipboardHtml.ts';
import { directionOf } from '#main/output/textDirection.ts';
import { notify } from '#main/pages.ts';
import type { PasteDoor, PasteFailure } from '#main/paste/pasteDoor.ts';
import type { ShowNotification } from '#main/ports/notifications.ts';
import type { Program } from '#main/program.ts';
import { mainText } from '#main/translate.ts';
import type { AICommandPasteRequest, AICommandWindowData } from '#shared/records.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { atCursor } from './atCursor.ts';
import { OUTER_BREAKS, type Selection } from './copySelectedText.ts';
import { cleanPastedHtml, copiedAgain, withFragmentMarks } from './pastedHtml.ts';

const log = logger('aiCommandWindow');

const MAX_LENGTH = 60_000;
/** Markup of browsers is many times as long as its text. */
const MAX_HTML_LENGTH = 2_000_000;

/** A text may be long, but not what follows its last letter. */
const ENDS_WITHIN = 200;

/** On a busy computer a new window gets it late. */
const GETS_KEYBOARD_MS = 2000;

const KIND = 'AICommandWindow';

interface CommandWindowNeeds extends Pick<Program, 'windows' | 'reportError'> {
  platform: NodeJS.Platform;
  door: PasteDoor;
  showNotification: ShowNotification;
  keysReleased(): Promise<void>;
  isForegroundTerminal(): boolean;
  /** In the application in front. */
  arrowsLeadToEnd(): boolean;
}

const cut = (text: unknown) => (typeof text === 'string' ? text.slice(0, MAX_LENGTH) : '');
/** Whole or not at all: the answer to its beginning would take the place of everything that is marked. */
const whole = (html: unknown) => (typeof html === 'string' && html.length <= MAX_HTML_LENGTH ? html : '');

/** Which end of what is selected an arrow leads to, depends on the directions in which its two ends are written. */
const arrowToEnd = (text: string) => {
  const first = directionOf(text);
  const last = directionOf(text.slice(-ENDS_WITHIN).match(/\p{L}/gu)?.at(-1) ?? '') ?? first;
  if (first !== last) return null;
  return first === 'rtl' ? 'left' : 'right';
};

export const createCommandWindow = ({
  platform,
  windows,
  reportError,
  door,
  showNotification,
  keysReleased,
  isForegroundTerminal,
  arrowsLeadToEnd,
}: CommandWindowNeeds) => {
  const isInFront = () => windows.live(KIND)?.isFocused() === true;
  /** Whether the answer belongs into a terminal. */
  let inTerminal = false;
  let canStepBehind = false;
  let opening: Promise<boolean> = Promise.resolve(false);

  const reveal = async (
    data: Omit<AICommandWindowData, 'timestamp'>,
    { again = false },
  ): Promise<boolean> => {
    try {
      // Asked before our window comes up: the answer belongs into the one in front now.
      if (!again) {
        inTerminal = isForegroundTerminal();
        canStepBehind = arrowsLeadToEnd();
        door.capturePasteTarget({ origin: 'ai_command' });
      }
      const { cursor, underCursor } = windows.displays;
      return await windows.reveal(KIND, {
        bounds: atCursor(cursor(), underCursor().workArea),
        notice: 'AICommandWindowData',
        payload: {
          ...data,
          selectedText: cut(data.selectedText),
          selectedHtml: whole(data.selectedHtml),
          selectedRtf: cut(data.selectedRtf),
          timestamp: Date.now(),
        },
      });
    } catch (error) {
      log.error('Error opening AI command window', error);
      reportError({ from: 'openAICommandWindowInternal', err: String(error) });
      return false;
    }
  };

  const tellKept = (reason: PasteFailure) => {
    log.warn('the text was not pasted:', reason);
    windows.hide(KIND);
    showNotification(mainText('mainProcess.pasteUnavailableTitle'), mainText('aiCommand.textCopied'));
  };

  return {
    isInFront,

    /** `again`: it is open, and its answer belongs where the first one did. False when it could not be shown. */
    open(data: Omit<AICommandWindowData, 'timestamp'>, { again = false } = {}): Promise<boolean> {
      opening = reveal(data, { again });
      return opening;
    },

    /**
     * Whether an answer that nobody has seen may take the marked text's place. Who has left the window is doing something
     * else, maybe with that very text; and a shell would run several lines at once.
     */
    async mayInsert({ text }: { text: string }): Promise<boolean> {
      if (inTerminal && /[\r\n]/.test(text.replace(OUTER_BREAKS, ''))) return false;
      // A quick answer is there before the window.
      await opening;
      if (!(await waitUntil(isInFront, 25, GETS_KEYBOARD_MS))) return false;
      // Before the page hears of it, and gives along all that was typed there until now.
      door.expectAnswer('ai_command');
      return true;
    },

    expectText: () => door.expectAnswer('ai_command'),

    /** What was typed while the command was at work, when nothing comes of it. */
    async typeBehind({ text, html }: Selection, typed: string, wasLeft: boolean): Promise<void> {
      const selected = { text, html: copiedAgain(html) };
      const result = await door.paste({
        pieces: [{ text: typed }],
        origin: 'ai_command',
        hideWindow: () => windows.hide(KIND),
        held: true,
        // At a prompt the caret stands where one types, whatever is marked.
        ...(!inTerminal && {
          keeps: { selected, arrow: canStepBehind ? arrowToEnd(text) : null, mayBeGone: wasLeft },
        }),
        clearWay: keysReleased,
        whenBusy: 'wait',
        keepWhenRefused: true,
      });
      if (!result.pasted) tellKept(result.reason);
    },

    pin: (pinned: boolean) => windows.live(KIND)?.setAlwaysOnTop(pinned),
    hide: () => windows.hide(KIND),

    /** The answer was paid for: when it can't be pasted it stays on the clipboard, and the user hears of it. */
    async paste({ resource, isFromGoogleDocs }: AICommandPasteRequest): Promise<void> {
      const { text: answer = '', html = '', rtf = '' } = resource.value;
      const text = inTerminal ? answer.replace(OUTER_BREAKS, '') : answer;
      const cleaned = cleanPastedHtml(html);
      // Unless a whole line was marked, the answer stands in the middle of one.
      const clean = /\n$/.test(answer) ? cleaned : withOpenStart(joiningLine(cleaned));
      const marked = platform === 'win32' && !isFromGoogleDocs ? withFragmentMarks(clean) : clean;
      const result = await door.paste({
        pieces: [{ text, html: marked, rtf }],
        origin: 'ai_command',
        hideWindow: () => windows.hide(KIND),
        // The marked text is what the answer replaces.
        held: true,
        // The answer comes at any moment, also in the middle of a shortcut of the user's.
        clearWay: keysReleased,
        whenBusy: 'wait',
        keepWhenRefused: true,
      });
      if (result.pasted) {
        notify('MainWindow', 'DebugLine', 'AI command paste completed');
        return;
      }
      tellKept(result.reason);
    },
  };
};
