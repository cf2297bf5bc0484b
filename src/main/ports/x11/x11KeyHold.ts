import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { logger } from '../../log.ts';
import type { ForegroundWindowRef } from '../foregroundWindow.ts';
import type { KeyHold } from '../keyHold.ts';
import { openX11Display, sharedX11Display, type X11Display } from './x11Display.ts';
import { lossHeard } from './x11LossHeard.ts';
import { pasteQuestions } from './x11PasteQuestions.ts';
import {
  GIVE_UP_MS,
  HANGS_MS,
  isPasteOver,
  mayKeysGoOn,
  type PasteMoment,
  SETTLES_MS,
  settlesAfter,
} from './x11PasteWait.ts';
import { type Patience, x11Patience } from './x11Patience.ts';
import { x11Pings } from './x11Pings.ts';
import { x11Programs } from './x11Programs.ts';
import { x11Properties } from './x11Properties.ts';
import { clientOf, type SelectionNews, x11SelectionNews } from './x11SelectionNews.ts';
import { isHeld, noteHold, x11Strokes } from './x11Strokes.ts';
import { x11SyncWaits } from './x11SyncWaits.ts';
import { showsPages } from './x11Windows.ts';

const log = logger('x11KeyHold');

/** The server lets the keys go by itself then, also when the program hangs. */
const LONGEST_MS = 1000;
/** Terminals can't say that they are awake, and would put what is typed on in front of a text that they ask for late. */
const LONGEST_FOR_SILENT_MS = 2500;
/** How long a page may hang after the keys. The user's own clipboard comes back then. */
const PAGE_HANGS_MS = { silent: 15_000, paused: 5000 };
const HANGS_FOR_GOOD_MS = 600_000;
/** Who answers later than this may have hung until now. */
const QUICK_MS = 40;
const WAKES_EVERY_MS = 50;
/** A browser that wakes up gives its sign of life and asks on at the same time. */
const ASKS_ON_MS = 50;
/** Nobody presses the keys for the next paste sooner; a browser that pauses longer may lose the text. */
const AT_REST_MS = 200;
/** One that a busy computer halts between two questions pauses for so many times as long. */
const LONGER_PAUSES = 2;
const LOOK_EVERY_MS = 1;

const SYNCHRONOUS = 0;
const CURRENT_TIME = 0;
const GRABBED = 0;
const MOST_CHILDREN = 32;
/** Shift, Ctrl, Alt and Super. */
const MODIFIERS = 1 | 4 | 8 | 0x40;

const bind = (strokes: X11Display, other: X11Display): Omit<KeyHold, 'prepare'> => {
  const { display, xlib } = strokes;
  const waits = x11SyncWaits(strokes, other);
  const [control, data] = [openX11Display(), openX11Display()];
  if (!control || !data) throw new Error('no further connection to the X server');
  const { atom, madeAtom } = x11Properties(other);

  const root = Number(xlib.func('unsigned long XDefaultRootWindow(void *display)')(display));
  const queryPointer = xlib.func(
    'int XQueryPointer(void *display, unsigned long window, void *root, void *child, void *x, void *y, void *windowX, void *windowY, void *mask)',
  );
  const getInputFocus = xlib.func('int XGetInputFocus(void *display, void *window, void *revertTo)');
  const grabPointer = xlib.func(
    'int XGrabPointer(void *display, unsigned long window, int ownerEvents, unsigned int events, int pointerMode, int keyboardMode, unsigned long confineTo, unsigned long cursor, unsigned long time)',
  );
  const ungrabPointer = xlib.func('int XUngrabPointer(void *display, unsigned long time)');
  const flush = xlib.func('int XFlush(void *display)');
  const sync = xlib.func('int XSync(void *display, int discard)');
  const [a, b, c, d, e, f, g] = Array.from({ length: 7 }, () => Buffer.alloc(8));

  /** Grabbed there, the pointer leaves no window and enters none. */
  const windowUnderPointer = () => {
    let window = root;
    for (let steps = 0; steps < MOST_CHILDREN; steps += 1) {
      if (!queryPointer(display, window, a, b, c, d, e, f, g)) break;
      const child = Number(b!.readBigUInt64LE());
      if (!child) break;
      window = child;
    }
    return window;
  };

  // Known beforehand: while the display is held no other connection gets an answer.
  const negotiation = new Set(
    // The last one is asked for by histories of copies, which leave a text alone that has it.
    ['TARGETS', 'MULTIPLE', 'TIMESTAMP', 'SAVE_TARGETS', 'x-kde-passwordManagerHint'].map(madeAtom),
  );
  const isText = (target: number) => !negotiation.has(target);
  const plainText = madeAtom('UTF8_STRING');
  const wantedBy = (target: number) => {
    if (!isText(target)) return 'formats';
    return target === plainText ? 'text' : 'other';
  };
  /** Some editors ask for the formats at each key, to know whether their menu can offer to paste. No page looks like that. */
  const gtkAnswers = madeAtom('GDK_SELECTION');
  const isSameProgram = x11Programs(other);
  const pings = x11Pings(other);
  const patience = x11Patience(pings, isText);
  /** Every paste on its way hears of each answer, whoever else reads the news. */
  const waiting = new Set<(news: SelectionNews) => void>();
  const selections = x11SelectionNews(control, data, (it) => {
    patience.hear(it);
    for (const hear of waiting) hear(it);
  });
  const clipboardOwner = other.xlib.func(
    'unsigned long XGetSelectionOwner(void *display, unsigned long selection)',
  );
  const isGiven = (it: SelectionNews): it is Extract<SelectionNews, { kind: 'answered' }> =>
    it.kind === 'answered' && !it.refused;
  const takers = new Set<number>();
  const news = () => {
    const all = selections.read();
    for (const it of all) if (isGiven(it) && isText(it.target)) takers.add(clientOf(it.requestor));
    return all;
  };

  let holds = 0;
  let holding = false;
  let focusedClient = 0;
  /** That of the last paste: the keys may be held for another window meanwhile. */
  let pastedInto = 0;
  let restMs = AT_REST_MS;
  let lastTarget: ForegroundWindowRef | null = null;
  /** How often an application asked for the text of its last paste. */
  const textsBefore = new Map<number, number>();
  const timesAsked = (client: number) => textsBefore.get(client) ?? 1;
  let underPointer = root;
  let isOver = () => true;

  const grab = () =>
    grabPointer(display, underPointer, 0, 0, SYNCHRONOUS, SYNCHRONOUS, 0, 0, CURRENT_TIME) === GRABBED;
  /** Answers how to let the keys go before the time is over. */
  const letGoAfter = (limitMs: number) => {
    holds += 1;
    const number = holds;
    waits.until(number, limitMs);
    // Already in the server's hands when it has waited: nothing here can forget it.
    ungrabPointer(display, CURRENT_TIME);
    flush(display);
    return noteHold(() => waits.reach(number));
  };

  let wasLate = false;
  /** They have asked for formats again, and then for nothing: that was all that they wanted. */
  const askOnce = new Set<number>();
  const askTwice = new Set<number>();

  let hanging: Promise<void> | null = null;
  /** An application that hangs pastes whatever lies on the clipboard when it wakes up. */
  const noteHanging = (application: Patience, client: number, since: number, isHopeless: () => boolean) => {
    const isOver = () => {
      selections.listen();
      return patience.textAt(client) > since || isHopeless() || application.isGone();
    };
    const before = hanging;
    const now = Promise.all([before, waitUntil(isOver, WAKES_EVERY_MS, HANGS_FOR_GOOD_MS)]).then(() => {
      if (hanging === now) hanging = null;
    });
    hanging = now;
  };

  const aim = () => {
    getInputFocus(display, a, b);
    focusedClient = clientOf(Number(a!.readBigUInt64LE()));
    underPointer = windowUnderPointer();
    return (g!.readUInt32LE() & MODIFIERS) === 0;
  };

  return {
    untilLossHeard: lossHeard(other, pings, news),
    aim,
    begin(holds = true) {
      holding = holds && grab();
      if (holds && !holding) log.info('the keys are not held: another program has the pointer');
      // Whatever was pasted before is no sign of this one.
      news();
    },
    async untilPasted(target, { byPage = true, inField = false, onLate } = {}) {
      // Also when the keys are not held, the next snippet has to wait.
      const end = holding ? letGoAfter(LONGEST_FOR_SILENT_MS) : () => {};
      holding = false;
      wasLate = false;
      const client = focusedClient;
      pastedInto = client;
      const application = patience.with(target);
      const longestMs = application.knowsPings ? LONGEST_MS : LONGEST_FOR_SILENT_MS;
      const began = performance.now();
      let now = began;
      const questions = pasteQuestions(askTwice.has(client));
      let answeredAt = began;
      let settlesMs = SETTLES_MS;
      let heard: { target: number; by: number }[] = [];
      const hear = (it: SelectionNews) => {
        if (!isGiven(it)) return;
        if (isText(it.target) || it.property !== gtkAnswers)
          heard.push({ target: it.target, by: clientOf(it.requestor) });
      };
      /** Asked once it has the text: whoever answers has asked for all that it wants, in case that is more. */
      let afterText: Patience | null = null;
      // With Shift held a browser doesn't look first.
      // Its window answers for the whole browser, while the page inside may be busy.
      const mayBeBusy = !byPage && typeof target === 'object' && target !== null && showsPages(target.x11);
      const isPageSilent = mayBeBusy ? () => questions.texts() === 0 : questions.isPageSilent;
      const waitsForPage = () => (byPage || mayBeBusy) && isPageSilent() && !askOnce.has(client);
      // Else the page may as well have no field, and the user's own clipboard comes back at once.
      const hasField = byPage || inField;
      const moment = (): PasteMoment => ({
        sinceKeys: now - began,
        awakeFor: now - (application.awakeSince() ?? now),
        sinceAnswer: now - answeredAt,
        texts: questions.texts(),
        textsBefore: timesAsked(client),
        settlesMs,
        isLook: questions.isLook(),
        asksOn: afterText?.knowsPings === true && now - (afterText.awakeSince() ?? now) < ASKS_ON_MS,
        isPageSilent: waitsForPage(),
        isGone: application.isGone(),
      });
      waiting.add(hear);
      while (!isPasteOver(moment())) {
        await new Promise((resolve) => setTimeout(resolve, LOOK_EVERY_MS));
        now = performance.now();
        selections.listen();
        const given = heard.filter(({ by }) => isSameProgram(by, client) === true);
        heard = [];
        // Some ask many times for one paste, and take the text that they are told last.
        if (given.length > 0) {
          settlesMs = settlesAfter(settlesMs, now - answeredAt);
          answeredAt = now;
        }
        for (const { target } of given) questions.add(wantedBy(target));
        if (byPage && questions.texts() === 1 && !textsBefore.has(client))
          afterText ??= patience.with(target);
        const isLate = now - began >= longestMs;
        wasLate ||= isLate && questions.texts() === 0;
        if (isLate || mayKeysGoOn(moment())) end();
        if (isLate) onLate?.();
      }
      waiting.delete(hear);
      end();
      restMs = Math.max(AT_REST_MS, settlesMs) * (questions.isHalfway() ? LONGER_PAUSES : 1);
      lastTarget = target;
      wasLate &&= !questions.asksAgain();
      const texts = questions.texts();
      if (texts > 1) {
        askOnce.delete(client);
        askTwice.add(client);
      }
      if (questions.isLook() || (hasField && waitsForPage())) {
        log.info(`the page asked for no text within ${Math.round(now - began)}ms`);
        const hangsMs = waitsForPage() ? PAGE_HANGS_MS.silent : PAGE_HANGS_MS.paused;
        if (waitsForPage()) askOnce.add(client);
        noteHanging(application, client, now, () => performance.now() - began >= hangsMs);
        return false;
      }
      if (texts > 0) {
        textsBefore.set(client, texts);
        return true;
      }
      log.info(`the application asked for nothing within ${Math.round(now - began)}ms`);
      const isAwake = () => performance.now() - (application.awakeSince() ?? performance.now()) >= GIVE_UP_MS;
      if (!isAwake() && !application.isGone()) noteHanging(application, client, began, isAwake);
      return false;
    },
    wasOvertaken: () => wasLate,
    patienceWith: (target) => {
      const application = patience.with(target);
      if (!application.knowsPings) return () => true;
      return () => {
        selections.listen();
        return application.awakeSince() !== null || application.isGone();
      };
    },
    untilAwake: () => hanging,
    async untilTextUsed() {
      const application = patience.with(lastTarget);
      if (!application.knowsPings) return;
      const began = performance.now();
      const isAwake = () => {
        selections.listen();
        return application.awakeSince() !== null || application.isGone();
      };
      await waitUntil(isAwake, LOOK_EVERY_MS, HANGS_MS);
      if (performance.now() - began > QUICK_MS) await pause(GIVE_UP_MS);
    },
    hasReadSince(client, time) {
      selections.listen();
      return patience.textAt(client) > time;
    },
    isAtRest() {
      selections.listen();
      return performance.now() - patience.answeredAt(pastedInto) >= restMs;
    },
    expectText() {
      news();
      takers.clear();
    },
    async isTaken(withinMs) {
      const owner = clientOf(Number(clipboardOwner(other.display, atom('CLIPBOARD'))));
      // Its own text an application need not ask for.
      if (owner === pastedInto) return true;
      const isAsked = () => {
        news();
        if (takers.has(pastedInto)) return true;
        // Some leave it to a helper of theirs. Else it was somebody who looks at every clipboard, as the program does.
        const asksItself = patience.textAt(pastedInto) > 0;
        const isHelper = (client: number) => client !== owner && isSameProgram(client, pastedInto) !== false;
        return !asksItself && [...takers].some(isHelper);
      };
      return waitUntil(isAsked, LOOK_EVERY_MS, withinMs);
    },
    letGo() {
      if (!isHeld()) return;
      x11Strokes();
      sync(display, 0);
    },
    async until(next) {
      isOver = next;
      // What is being pasted right now must not be overtaken.
      if (!holding) {
        if (isHeld()) return;
        aim();
        if (!grab()) return;
      }
      holding = false;
      const end = letGoAfter(LONGEST_MS);
      if (!(await waitUntil(() => !isHeld() || isOver(), LOOK_EVERY_MS, LONGEST_MS))) {
        log.info(`the keys go on after ${LONGEST_MS}ms`);
      }
      end();
    },
  };
};

/** Where the server lacks what it takes, keys are not held. */
export const x11KeyHold = (): KeyHold => {
  let bound: Omit<KeyHold, 'prepare'> | null | undefined;
  return {
    prepare() {
      if (bound !== undefined) return;
      bound = null;
      try {
        const [strokes, other] = [x11Strokes(), sharedX11Display()];
        if (strokes && other) bound = bind(strokes, other);
      } catch (error) {
        log.info('keys are not held during a paste:', error);
      }
    },
    untilLossHeard: (target) => bound?.untilLossHeard(target) ?? Promise.resolve(),
    aim: () => bound?.aim() ?? true,
    begin: (holds) => bound?.begin(holds),
    untilPasted: (target, options) => bound?.untilPasted(target, options) ?? Promise.resolve(false),
    wasOvertaken: () => bound?.wasOvertaken() ?? false,
    patienceWith: (target) => bound?.patienceWith(target) ?? (() => true),
    untilTextUsed: () => bound?.untilTextUsed() ?? Promise.resolve(),
    untilAwake: () => bound?.untilAwake() ?? null,
    hasReadSince: (client, time) => bound?.hasReadSince(client, time) ?? false,
    isAtRest: () => bound?.isAtRest() ?? true,
    expectText: () => bound?.expectText(),
    isTaken: (withinMs) => bound?.isTaken(withinMs) ?? Promise.resolve(true),
    letGo: () => bound?.letGo(),
    until: (isOver) => bound?.until(isOver) ?? Promise.resolve(),
  };
};
