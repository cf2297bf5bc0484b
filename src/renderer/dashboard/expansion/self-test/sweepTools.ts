/** What the checks of the self-test do with the screen's field, the matcher and the keyboard. */

import { ask, tell } from '#renderer/foundation/bridge.ts';
import { pause } from '#shared/pause.ts';
import type { ActivationMode, ExpansionStyle } from '#shared/records.ts';
import { SUGGEST_PRESETS } from '#shared/suggest/suggestTuning.ts';
import type { DemoSpec } from '#shared/tutorial/demoCatalogue.ts';
import { DEFAULT_SUGGEST_FLAGS } from '../triggers/suggestFlags.ts';

/** What the screen hears while a row runs. Each check clears what it wants to read before it acts. */
export interface RowContext {
  field: HTMLInputElement;
  platform: string;
  beacon: { chars: number | null; demo: boolean | null };
  capture: {
    key: string | null;
    aborted: string | null;
    oldClipboard: string;
    captureSeq: number;
  };
  events: unknown[];
}

const HOTKEY = 'F9';
const TEST_USER = -999;
const SUGGESTED_ID = 1;
const INDEX_MS = 400;
const POLL_MS = 50;
const ARM_POLLS = 60;
const MATCH_POLLS = 60;
const BEACON_POLLS = 60;
const DEMO_POLLS = 40;
const DEMO_POLL_MS = 60;
const CHARS_POLLS = 30;
const CAPTURE_POLLS = 40;
const CAPTURE_POLL_MS = 200;

export const newCapture = (): RowContext['capture'] => ({
  key: null,
  aborted: null,
  oldClipboard: '',
  captureSeq: 0,
});

/** A row that has run out of time must not go on typing into the next one: every wait looks at the signal. */
export const createSweepTools = (context: RowContext, signal: AbortSignal) => {
  const { field, platform } = context;
  let isSuggested = false;

  const wait = async (ms: number) => {
    await pause(ms);
    signal.throwIfAborted();
  };
  const until = async (polls: number, ms: number, holds: () => boolean | Promise<boolean>) => {
    for (let poll = 0; poll < polls; poll += 1) {
      if (await holds()) return true;
      await wait(ms);
    }
    return holds();
  };

  const matches = async () => (await ask('readMatcherStats'))?.matches ?? 0;
  const diagnostics = async () => (await ask('readMatcherDiagnostics')) ?? null;

  const emptyField = () => {
    field.value = '';
    field.focus();
  };

  const armSweepMode = async (activationMode: ActivationMode, style?: ExpansionStyle): Promise<boolean> => {
    const isInline = activationMode === 'inline';
    const inlineExpansionStyle = style ?? 'instant';
    tell('applyWatchToggle', {
      state: true,
      ...(!isInline && { hotkey: HOTKEY }),
      triggersState: {
        activationMode,
        inlineExpansionStyle,
        inlineExpandOnPunctuation: false,
        resourceTrigger: true,
        previewResourceTrigger: false,
        aiEnhanceTrigger: false,
        aiSpeechTrigger: false,
      },
    });
    return until(ARM_POLLS, POLL_MS, async () => {
      const now = await diagnostics();
      return now?.enabled === isInline && (!isInline || now.expansionStyle === inlineExpansionStyle);
    });
  };

  /** Answers the snapshot that first shows it armed. */
  const waitForDemo = async () => {
    let readiness = await ask('readExpansionReadiness');
    await until(DEMO_POLLS, DEMO_POLL_MS, async () => {
      readiness = await ask('readExpansionReadiness');
      return readiness?.demoArmed === true;
    });
    return readiness?.demoArmed ? readiness : null;
  };
  const seedDemo = async ({ key, value }: Pick<DemoSpec, 'key' | 'value'>, prefix: string | null) => {
    await ask('testSeedDemo', { key, value, prefix: prefix ?? '' });
    return waitForDemo();
  };

  return {
    wait,
    until,
    matches,
    diagnostics,
    emptyField,
    armSweepMode,
    seedDemo,

    async checkForeground() {
      const { ours, title } = (await ask('testForeground')) ?? { ours: null, title: null };
      return { ok: ours === true, title };
    },

    async typeNatively(text: string) {
      const before = (await diagnostics())?.totalKeydowns ?? 0;
      const { typed = 0, error = null } = (await ask('testNativeType', { text })) ?? {};
      const sawKeys = await until(
        10,
        POLL_MS,
        async () => ((await diagnostics())?.totalKeydowns ?? 0) > before,
      );
      return { typed, error, sawKeys };
    },

    waitForMatch: (baseline: number, polls = MATCH_POLLS) =>
      until(polls, POLL_MS, async () => (await matches()) > baseline),

    async waitForBeacon() {
      await until(BEACON_POLLS, POLL_MS, () => context.beacon.chars !== null);
      return context.beacon.chars;
    },
    clearBeacon() {
      context.beacon = { chars: null, demo: null };
    },

    /**
     * The tutorial's own snippet is never suggested, so an ordinary one takes its place; only into a library that is
     * there for tests. Answers the text that, typed back, should be offered whole.
     */
    async seedSuggestDemo({ key, value }: DemoSpec, prefix: string | null) {
      await ask('disarmTutorialDemo');
      await ask('applySuggestConfig', { ...DEFAULT_SUGGEST_FLAGS, tuning: SUGGEST_PRESETS.eager });
      const row = {
        id: SUGGESTED_ID,
        key,
        prefix,
        value,
        name: 'Self-test',
        type: 'text',
        user_id: TEST_USER,
      };
      const batch = {
        userId: TEST_USER,
        updated: [row],
        deletedIds: [],
        fullSnapshot: false,
        serverTime: '',
      };
      isSuggested = (await ask('applyResourceSync', batch)) !== undefined;
      // The index follows the library a moment later.
      await until(60, POLL_MS, async () => ((await ask('testSuggestState'))?.engineSize ?? 0) > 1);
      await wait(INDEX_MS);
      return value;
    },
    /** In a user's library the id is that of a snippet of theirs. */
    async removeSuggested() {
      if (isSuggested) await ask('deleteCachedResource', { id: SUGGESTED_ID });
      isSuggested = false;
    },

    /** Null when every character can be typed, else what is missing; without any map all of it. */
    async missingFrom(text: string) {
      let chars: Awaited<ReturnType<typeof readChars>> = null;
      const lacks = () => [...new Set(text)].filter((char) => !chars?.[char]);
      const readChars = async () => (await ask('testRealCharMap')) ?? null;
      const isTypeable = await until(CHARS_POLLS, DEMO_POLL_MS, async () => {
        chars = await readChars();
        return lacks().length === 0;
      });
      return { chars, missing: isTypeable ? null : chars ? lacks().join(' ') : text };
    },

    /** The snippets' hotkey; answers once something was captured, or 8 s later. */
    async pressHotkey() {
      await ask('testNativeScancode', { sc: platform === 'win32' ? 67 : 75 });
      const { capture } = context;
      await until(CAPTURE_POLLS, CAPTURE_POLL_MS, () => Boolean(capture.key || capture.aborted));
    },
  };
};

export type SweepTools = ReturnType<typeof createSweepTools>;
