import { timerBag } from '#shared/timerBag.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { logger } from '../log.ts';
import {
  type ClipboardChanges,
  type ClipboardContent,
  type ClipboardPort,
  unknownClipboardChanges,
} from '../ports/clipboard.ts';
import { type KeyHold, noKeyHold } from '../ports/keyHold.ts';
import {
  type ClipboardSnapshot,
  emptyClipboardSnapshot,
  PASTE_MARKER,
  readClipboardText,
  writeClipboardSnapshot,
} from './clipboardSnapshot.ts';

const log = logger('resourceExpander');

/** Time for the application to ask for the text that it is to paste. */
export const RESTORE_MS = 800;

/** The application must have been awake for so long before the text goes. */
const AWAKE_MS = 250;

const LOOK_EVERY_MS = 1;
/** Between Ctrl and the letter of a shortcut a hand takes longer. */
const ASK_EVERY_MS = 8;
/** Another program may want to have the last word, too. */
const MOST_REWRITES = 3;

/** A trigger is typed within this time after its first character, or it needn't be quick. */
const FORESEEN_MS = 30_000;

/** Copies when a clipboard is emptied, as X11 numbers its clients. */
const NOBODY = 0;

const normalised = (text: string) => text.replaceAll('\r\n', '\n');

/** One expansion's use of the clipboard. */
export interface ClipboardLoan {
  /** What the user had copied, by now. */
  readonly userText: string;
  /** Whatever was copied since, and not by the program's doing, is the user's and comes back in the end. */
  refresh(): Promise<void>;
  /** The user copied this in the meantime, and the program has taken its place. */
  keepForUser(content: ClipboardSnapshot): void;
  write(content: Partial<ClipboardContent>): Promise<void>;
  /**
   * What was written last stays there until the application has pasted, whoever copies meanwhile. Answers whether nobody
   * did.
   */
  whilePasting(pasted: Promise<void>): Promise<boolean>;
  readonly changes: ClipboardChanges;
  /** What an application has copied at our request: not the user's either. `at` is the count before it was read. */
  claim(text: string, at?: number | null): void;
  /** Claims whatever this client copies next, as X11 numbers them: it hangs. */
  claimNextOf(client: number): void;
  /**
   * Gives the user's content back a little later, or as soon as it `isWanted`, unless a newer loan has begun or the user
   * has copied since.
   */
  returnLater(logSuffix: string, isWanted?: () => boolean): void;
  /** Leaves this for good, or what was written last. It is a copy of the user's then, and a history may keep it. */
  keep(content?: Partial<ClipboardContent>): Promise<void>;
}

/** Borrows the user's clipboard for expansions. Those in quick succession share one saved content. */
export interface UserClipboard {
  borrow(): Promise<ClipboardLoan>;
  /** A snippet may follow soon: asks the application that copied last already now. */
  foresee(): void;
  /** The user's own text, where `text` is what an expansion has just put on the clipboard. */
  resolveUserClipboardText(text: string): string;
  /** A password that its manager wanted to clear while the program's text lay in its place. */
  isToBeCleared(text: string): boolean;
  /** Runs the pending return at once; before the program ends. Never fails. */
  flushPendingClipboardRestore(): Promise<void>;
}

export const createUserClipboard = (
  clipboard: ClipboardPort,
  changes: ClipboardChanges = unknownClipboardChanges,
  /** An application hangs that is still to paste: until then the user's own text must not lie there. */
  keyHold: Pick<KeyHold, 'untilAwake' | 'untilTextUsed' | 'hasReadSince'> = noKeyHold,
  /** The same text as the application in front reads it. */
  fitted: (content: Partial<ClipboardContent>) => Partial<ClipboardContent> = (content) => content,
): UserClipboard => {
  const { untilAwake, untilTextUsed } = keyHold;
  const timers = timerBag();
  let latest = 0;
  let lastOwnWrite: string | null = null;
  let saved: ClipboardSnapshot | null = null;
  let pending: (() => Promise<void>) | null = null;
  /** A loan that begins while the content is on its way back must wait, or it would take our text for the user's. */
  let returning: Promise<void> = Promise.resolve();

  const forget = () => {
    lastOwnWrite = null;
    saved = null;
  };

  let foreseen: { at: number; content: Promise<ClipboardSnapshot> } | null = null;
  /** Every copy up to this count is either the program's own, or the user's and saved. */
  let knownUntil: number | null = null;

  /** The password whose place the program's texts have taken: who copied it, and since when. */
  let secret: { text: string; owner: number; since: number } | null = null;
  const saveForUser = (content: ClipboardSnapshot) => {
    saved = content;
    const { text, isSecret } = content;
    const [copier] = knownUntil === null ? [] : changes.copiersSince(knownUntil - 1);
    // Once it was given back, the latest copier is the program itself.
    const owner = text === secret?.text ? secret.owner : copier;
    // What the manager read before is only heard of now.
    if (isSecret && owner !== undefined) keyHold.hasReadSince(owner, 0);
    secret = isSecret && owner !== undefined ? { text, owner, since: performance.now() } : null;
  };
  /** Its manager clears the clipboard only where it finds the password, and has looked. */
  const isToBeCleared = (text: string) =>
    text === secret?.text && keyHold.hasReadSince(secret.owner, secret.since);

  const readAll = async (): Promise<ClipboardSnapshot> => {
    const [text, rich] = await Promise.all([readClipboardText(clipboard), clipboard.readRich()]);
    return { text: text.includes(PASTE_MARKER) ? '' : text, ...rich };
  };

  /** The count with the last text that was written to be pasted. */
  let passedAt: number | null = null;
  /**
   * LibreOffice now and then clears what it has just copied for the program. Whoever clears the program's own text
   * means the user's copy, and a password is meant to go that way, too.
   */
  const isCleared = ({ isSecret }: ClipboardSnapshot, now: number | null) =>
    !isSecret && now !== null && now - 1 !== passedAt && changes.copiersSince(now - 1)[0] === NOBODY;

  const save = async (): Promise<ClipboardSnapshot> => {
    const now = changes.count();
    if (now !== null && saved && now === knownUntil) return saved;
    knownUntil = now;
    if (saved && isCleared(saved, now)) return { ...saved };
    if (now !== null && !saved && foreseen?.at === now) return foreseen.content;
    // Text and formats are read at once, unless our own text may still be there.
    const reading = saved ? null : clipboard.readRich();
    const text = await readClipboardText(clipboard);
    if (saved && normalised(text) === lastOwnWrite) return saved;
    const userText = text.includes(PASTE_MARKER) ? '' : text;
    return { text: userText, ...(await (reading ?? clipboard.readRich())) };
  };

  const giveBack = async (content: ClipboardSnapshot, ownWrite: string, logSuffix: string) => {
    try {
      let at: number | null;
      let isOurs = true;
      do {
        at = changes.count();
        const text = await clipboard.readText().then(normalised, () => ownWrite);
        isOurs = text === ownWrite || isCleared(content, at);
      } while (isOurs && changes.count() !== at);
      if (isOurs)
        await writeClipboardSnapshot(
          clipboard,
          isToBeCleared(content.text) ? emptyClipboardSnapshot() : content,
        );
      else log.info(`clipboard changed since our write — skipping restore${logSuffix}`);
    } catch (error) {
      log.warn(`clipboard restore failed${logSuffix}:`, error);
    }
  };

  const flush = () => {
    if (untilAwake()) return returning;
    const run = pending;
    pending = null;
    if (run) returning = returning.then(run);
    return returning;
  };

  return {
    foresee() {
      if (saved) return;
      const at = changes.count();
      if (at === null) return;
      timers.after('foreseen', FORESEEN_MS, () => {
        foreseen = null;
      });
      if (foreseen?.at === at) return;
      const content = readAll();
      // After a failure the clipboard is read anew when it is needed.
      content.catch(() => {
        foreseen = null;
      });
      foreseen = { at, content };
    },
    async borrow() {
      latest += 1;
      const token = latest;
      await returning;
      const previous = saved;
      let content = await save();
      if (content !== previous) saveForUser(content);
      // The text of the loan before may lie there still: this one takes it away, even if it writes nothing itself.
      let ownWrite = content === previous ? lastOwnWrite : null;
      const claim = (text: string) => {
        ownWrite = normalised(text);
        lastOwnWrite = ownWrite;
      };
      const keepForUser = (found: ClipboardSnapshot) => {
        content = found;
        saveForUser(found);
        ownWrite = null;
      };
      const refresh = async () => {
        const now = changes.count();
        if (now === null || now === knownUntil) return;
        const found = await save();
        if (found !== content) keepForUser(found);
      };
      let late: { client: number; since: number } | null = null;
      const claimLate = async () => {
        if (!late || changes.copiersSince(late.since).at(-1) !== late.client) return;
        claim(await clipboard.readText().catch(() => ''));
      };
      let written: Partial<ClipboardContent> | undefined;
      const write = async (next: Partial<ClipboardContent>) => {
        await refresh();
        const before = changes.count();
        await clipboard.write(fitted(next), 'inPassing');
        written = next;
        claim(next.text ?? '');
        // A user who copied in the same moment makes it one more.
        knownUntil = before === null ? null : before + 1;
        // Told to copy, LibreOffice now and then clears the marker instead.
        if (!next.text?.includes(PASTE_MARKER)) passedAt = knownUntil;
      };

      return {
        get userText() {
          return content.text;
        },
        refresh,
        keepForUser,
        write,
        async whilePasting(pasted) {
          let isOver = changes.count() === null;
          const end = () => {
            isOver = true;
          };
          pasted.then(end, end);
          let times = 0;
          while (times < MOST_REWRITES && !isOver) {
            await new Promise((resolve) => setTimeout(resolve, LOOK_EVERY_MS));
            const before = content;
            await refresh();
            if (content === before || isOver) continue;
            await write(written ?? {}).catch(() => {});
            times += 1;
          }
          await pasted;
          return times === 0;
        },
        changes,
        claim(text, at = null) {
          claim(text);
          knownUntil = at;
        },
        claimNextOf(client) {
          late = { client, since: changes.count() ?? 0 };
        },
        returnLater(logSuffix, isWanted = () => false) {
          const run = async () => {
            if (token !== latest) return;
            await claimLate();
            forget();
            if (ownWrite !== null) await giveBack(content, ownWrite, logSuffix);
          };
          pending = run;
          const isDue = () => pending !== run || isWanted();
          const whenDue = async () => {
            if (!(await waitUntil(isDue, ASK_EVERY_MS, RESTORE_MS - AWAKE_MS))) {
              await Promise.all([untilTextUsed(), waitUntil(isDue, ASK_EVERY_MS, AWAKE_MS)]);
            }
            while (pending === run && untilAwake()) await untilAwake();
            if (pending === run) await flush();
          };
          void whenDue();
        },
        async keep(content = written) {
          forget();
          if (content) await clipboard.write(content);
        },
      };
    },
    resolveUserClipboardText: (text) =>
      saved && lastOwnWrite !== null && normalised(text) === lastOwnWrite ? saved.text : text,
    isToBeCleared,
    flushPendingClipboardRestore: flush,
  };
};
