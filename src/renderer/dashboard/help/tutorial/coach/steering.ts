/** Follows the user's keyboard: each gets a word that it can type, and the way of expanding that works on it. */
import { ask } from '#renderer/foundation/bridge.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { activeLocale } from '#renderer/foundation/translation.tsx';
import { isInlineSteerableCategory } from '#shared/activationModes.ts';
import type { ActivationMode, ExpansionReadinessSnapshot } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import { timerBag } from '#shared/timerBag.ts';
import { resolveDemoSpec, setNoInlineSample } from '#shared/tutorial/demoCatalogue.ts';
import {
  IME_COMPOSED_CATS,
  keyboardCannotTypeDemo,
  layoutIdentity,
  steerActivation,
} from '#shared/tutorial/keyboardSteering.ts';
import type { Arming } from './arming.ts';
import type { Desk } from './desk.ts';
import type { TaughtDemo } from './lessonState.ts';
import { anyDemoCharUntypeable, findStarterDemo } from './starterDemo.ts';
import type { Topic } from './topic.ts';

const RETRY_MS = 400;
const MOST_RETRIES = 8;

interface Parts {
  desk: Desk;
  topic: Topic;
  arming: Arming;
  /** The lesson begins anew, since it teaches something else now. */
  restart(): void;
}

const isSameDemo = (one: TaughtDemo | null, other: TaughtDemo): boolean =>
  one?.key === other.key && one.value === other.value && (one.prefix ?? null) === (other.prefix ?? null);

export const createSteering = ({ desk, topic, arming, restart }: Parts) => {
  const { lesson, store } = desk;
  const runs = requestToken();
  const timers = timerBag();
  let isOn = false;
  /** How the account expanded before the lesson. */
  let savedMode: ActivationMode | null | undefined;
  let hasArmed = false;
  let seen = '';

  const specFor = async (keyboard: ExpansionReadinessSnapshot): Promise<TaughtDemo> => {
    const { category, cjkLanguage } = keyboard;
    if (category === 'no-inline') setNoInlineSample(await ask('readBaseLetters'));
    const starter = await findStarterDemo(topic.account(), category);
    return starter ?? resolveDemoSpec(category, cjkLanguage ?? activeLocale(store.getState()));
  };

  const tellFirst = (category: string | null, untypeable: boolean) => {
    const details = { applied: 'hotkey', returning: savedMode !== null };
    if (category === 'cjk') track('tutorial_cjk_autodetected', details);
    else if (!isInlineSteerableCategory(category)) track('tutorial_noinline_autodetected', details);
    else if (untypeable) track('tutorial_demo_word_untypeable', { cat: category, ...details });
  };

  const steer = async (retries = 0): Promise<void> => {
    const isCurrent = runs.next();
    const keyboard = desk.keyboard();
    const { category, isLatin } = keyboard;
    const cjkLanguage = category === 'cjk' ? keyboard.cjkLanguage : null;
    const before = lesson.get();
    const isSwitch =
      hasArmed &&
      layoutIdentity(category, cjkLanguage) !== layoutIdentity(before.category, before.cjkLanguage);
    if (hasArmed && isSwitch && (!document.hasFocus() || !category)) return;

    const spec = await specFor(keyboard);
    if (!isCurrent()) return;
    const untypeable =
      !IME_COMPOSED_CATS.includes(category) && !spec.otherLayout && (await anyDemoCharUntypeable(spec.key));
    if (!isCurrent()) return;
    const isStarted = desk.visit.stats.typedEvents > 0 || before.everExpanded;
    if (hasArmed && !isSwitch && (isSameDemo(arming.armed(), spec) || isStarted)) return;

    if (savedMode === undefined) savedMode = topic.account()?.triggersState?.activationMode ?? null;
    const phase = isSwitch ? 'switch' : 'open';
    const mode = steerActivation({ cat: category, demoWordUntypeable: untypeable, savedMode, phase });
    if (!mode) return;
    if (!hasArmed) tellFirst(category, untypeable);
    if (spec.otherLayout && !before.starter?.otherLayout)
      track('tutorial_layout_switch_hinted', { cat: category ?? 'unknown' });
    lesson.set({
      category,
      cjkLanguage,
      starter: spec.isOwn === undefined ? null : spec,
      keyboardCannotType: keyboardCannotTypeDemo({
        cat: category,
        cjkLang: cjkLanguage,
        isLatin,
        demoWordUntypeable: untypeable,
        demoKey: spec.key,
      }),
    });

    const isArmed = await arming.apply(mode, spec);
    hasArmed ||= isArmed;
    if (!isCurrent()) return;
    if (!isArmed) {
      if (retries < MOST_RETRIES) timers.after('retry', RETRY_MS, () => void steer(retries + 1));
      return;
    }
    if (!isSwitch) return;
    restart();
    track('tutorial_keyboard_switched', { to: category });
  };

  /** Called whenever anything may have changed; what matters decides whether there is something to do. */
  const follow = () => {
    const { reason, category, cjkLanguage, layoutId, isLatin } = desk.keyboard();
    if (!isOn || !topic.account()?.id || reason === 'unmounted') return;
    const now = [category, cjkLanguage, layoutId, isLatin, document.hasFocus()].join();
    if (now === seen) return;
    seen = now;
    void steer();
  };

  return {
    follow,
    /** The library has come, and the user's own snippet with it. */
    libraryChanged() {
      if (isOn && hasArmed) void steer();
    },
    /** The user has chosen the mode themselves. */
    async choose(mode: ActivationMode): Promise<void> {
      const before = savedMode;
      savedMode = mode;
      restart();
      if (!(await arming.apply(mode, topic.spec()))) savedMode = before;
      restart();
    },
    enter() {
      isOn = true;
      seen = '';
      follow();
    },
    leave() {
      isOn = false;
      runs.cancel();
      timers.stopAll();
    },
    /** The tutorial closes: the next one begins from nothing. */
    forget() {
      hasArmed = false;
      savedMode = undefined;
      arming.cancel();
    },
  };
};
