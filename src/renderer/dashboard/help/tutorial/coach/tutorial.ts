/**
 * The tutorial's mind. It lives as long as the dashboard's page, follows the step in the window's store, and joins the
 * controllers of the first lesson; the dialog only draws what it holds.
 */
import type { NavigateFunction } from 'react-router';
import { expansionReadiness } from '#renderer/dashboard/expansion/health/useExpansionReadiness.ts';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask, listen, windowBridge } from '#renderer/foundation/bridge.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { getTutorialTrackKey } from '#shared/activationModes.ts';
import { pause } from '#shared/pause.ts';
import type { TriggersState } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';
import { getOrderedSteps, mainFlowLength } from '#shared/tutorial/tracks.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { createArming } from './arming.ts';
import { type Desk, newVisit } from './desk.ts';
import { createEnding } from './ending.ts';
import { createExerciseActions } from './exerciseActions.ts';
import { createStuckHints } from './hints.ts';
import { createLessonStore, FRESH_LESSON, FRESH_PART, FRESH_REAL_WORLD } from './lessonState.ts';
import { createOutcomes } from './outcomes.ts';
import { createPractice } from './practice.ts';
import { createPracticeField } from './practiceField.ts';
import { createProbes } from './probes.ts';
import { createRealWorld } from './realWorld.ts';
import { createReports } from './reports.ts';
import { createSteering } from './steering.ts';
import { createTopic } from './topic.ts';

const PREPARED_WITHIN_MS = 5000;
/** A lesson counts as ready after this time; the hints help from then on. */
const READY_WITHIN_MS = 10_000;
/** "Next" stands where "Skip this step" was a moment ago. */
const GUARD_MS = 700;

export type Tutorial = ReturnType<typeof createTutorial>;

export const createTutorial = (store: WindowStore, navigate: NavigateFunction) => {
  const desk: Desk = {
    store,
    lesson: createLessonStore(),
    field: createPracticeField(),
    timers: timerBag(),
    keyboard: expansionReadiness.get,
    platform: windowBridge()?.platform ?? 'unknown',
    visit: newVisit(),
    attempt: 0,
  };
  const { lesson, field, timers } = desk;
  const topic = createTopic(desk);
  const outcomes = createOutcomes(desk, topic);
  /** What was typed until now, nobody has heard. */
  const ready = () => {
    if (!lesson.get().isPreparing) return;
    lesson.set({ isPreparing: false });
    if (!field.text() || desk.visit.composing || lesson.part().expanded) return;
    outcomes.restartField();
    stuck.show('trie_empty');
  };
  const arming = createArming(desk, topic, ready);
  const stuck = createStuckHints(desk, topic);
  const probes = createProbes({ desk, topic, outcomes, stuck, rearm: arming.rearm });
  const practice = createPractice({ desk, topic, outcomes, probes, stuck });
  const reports = createReports(desk, topic, outcomes, stuck);
  const realWorld = createRealWorld(desk, topic, arming);

  const steps = () =>
    getOrderedSteps(getTutorialTrackKey(topic.mode())).filter(
      ({ id }) => id !== 'referFriend' || lesson.get().canRefer,
    );
  const general = () => store.getState().generalReducer;
  const stepId = () => steps()[general().resourcesTutorialStep]?.id;

  /** A lesson that can only fail is no lesson. */
  const isPassedOver = (id: string | undefined) =>
    id === 'aiSpeech' && !general().featureTourOpen && topic.account()?.appSettings?.whisperEnabled !== true;
  /** One step after the other, since the store takes no leaps. */
  const go = (by: 1 | -1) => {
    do void store.dispatch(appActions.tutorialSetStep(general().resourcesTutorialStep + by));
    while (isPassedOver(stepId()));
  };

  /** What the lesson about dictation has heard, for whoever comes back to it. */
  let heard: string | null = null;
  let isOpen = false;
  let isBeginning = false;
  /** Ends what the step on screen has started. */
  let leaveStep = () => {};
  let shownStep: string | undefined;
  let settingsBefore: TriggersState | undefined;
  let wasSwitchedOn = true;
  let guardedSince = 0;

  const resetLesson = () => {
    lesson.set({ symbolStepOpen: false, parts: [FRESH_PART, FRESH_PART], realWorld: FRESH_REAL_WORLD });
    outcomes.startAttempt();
    field.focus();
  };
  const steering = createSteering({ desk, topic, arming, restart: resetLesson });

  const enterExercise = () => {
    desk.visit = newVisit();
    lesson.set({ filmOpen: false, skipConfirm: null });
    outcomes.showPart();
    if (!lesson.get().parts.some(({ expanded }) => expanded)) void ask('toggleDemoBareTwin', { on: true });
    resourceSyncService.setTutorialExerciseOnScreen(true);
    const ends = [
      stuck.start(),
      listen('DemoFiringEvent', reports.firing),
      listen('DemoFiredEvent', reports.fired),
      expansionReadiness.subscribe(steering.follow),
      resourceSyncService.subscribeLibrary(steering.libraryChanged),
    ];
    window.addEventListener('focus', steering.follow);
    steering.enter();
    if (!arming.armed()) {
      lesson.set({ isPreparing: true });
      timers.after('ready', READY_WITHIN_MS, ready);
    }
    return () => {
      lesson.changePart({ text: field.text() });
      actions.stopInserting();
      window.removeEventListener('focus', steering.follow);
      for (const end of ends) end();
      steering.leave();
      timers.stopAll();
      lesson.set({ isPreparing: false });
      resourceSyncService.setTutorialExerciseOnScreen(false);
    };
  };

  const enterStep = (id: string | undefined) => {
    leaveStep();
    leaveStep = () => {};
    shownStep = id;
    if (!id) return;
    // The real suggestions would take the keys that a lesson about them waits for.
    void ask('suspendSuggestions', id !== 'worksEverywhere');
    if (id === 'activateResource') leaveStep = enterExercise();
    if (id === 'worksEverywhere') leaveStep = realWorld.start();
  };

  const open = () => {
    isOpen = true;
    settingsBefore = topic.account()?.triggersState;
    wasSwitchedOn = general().watchResources;
    lesson.set(FRESH_LESSON);
    heard = null;
    // Somebody who signed out in the middle has left the tour open.
    if (!general().featureTourOpen) void store.dispatch(appActions.closeFeatureTour());
    // A page that was left in the middle has left its demo armed.
    void ask('disarmTutorialDemo');
    resourceSyncService.setTutorialModalOpen(true, topic.account()?.id);
  };

  /** What the user was told to type goes on working, until it has. */
  const keepTryoutTrue = (wasPending: boolean) => {
    const spec = topic.spec();
    if (!wasPending || !topic.isInline() || spec.isOwn) return;
    void ask('armTutorialDemo', {
      key: spec.key,
      prefix: lesson.get().prefix || null,
      value: spec.value,
      bareTwin: false,
    });
  };

  const close = () => {
    if (!isOpen) return;
    isOpen = false;
    const isPending = resourceSyncService.isDemoTryoutPending();
    enterStep(undefined);
    void ask('suspendSuggestions', false);
    steering.leave();
    steering.forget();
    // Nobody is there any more after a sign-out.
    const userId = authService.isSigningOut() ? null : topic.account()?.id;
    resourceSyncService.setTutorialModalOpen(false, userId);
    keepTryoutTrue(isPending && !lesson.get().realWorld.done);
    // Whoever only looked at the features finds expansion as it was.
    const hasTriedOutside = isPending || lesson.get().realWorld.done;
    if (general().featureTourOpen && !wasSwitchedOn && !hasTriedOutside)
      void store.dispatch(appActions.toggleResourcesWatcher(false));
  };

  const ending = createEnding({ store, navigate, steps, close });
  const finishTutorial = (options: { finished?: boolean; to?: string } = {}) =>
    ending.finishTutorial({ ...options, before: settingsBefore });
  const actions = createExerciseActions({
    desk,
    topic,
    outcomes,
    stuck,
    nextStep: () => go(1),
    leaveTutorial: () => void finishTutorial(),
  });

  const guard = () => {
    guardedSince = performance.now();
  };
  const isGuarded = () => performance.now() - guardedSince < GUARD_MS;
  let wasDone = false;
  lesson.subscribe(() => {
    const isDone = lesson.part().expanded;
    if (isDone !== wasDone) guard();
    wasDone = isDone;
  });

  /** The first snippets must have come: they are what the lesson teaches. */
  const prepareLesson = async () => {
    const { id, triggersState } = topic.account() ?? {};
    const hasLibrary = async () => (await resourceSyncService.ownedRows(id)).length > 0;
    if (triggersState?.starterHelloKey) await waitUntil(hasLibrary, 100, PREPARED_WITHIN_MS);
    if (!isOpen || stepId() !== 'welcome') return;
    steering.enter();
    await waitUntil(() => !lesson.get().isPreparing, 20, PREPARED_WITHIN_MS);
  };

  const isOnExercise = () => stepId() === 'activateResource';
  /** The word alone has expanded, and its prefix comes next. */
  const hasSecondPart = () => isOnExercise() && topic.target().beat === 1;

  const needsExpansionConfirm = () =>
    isOnExercise() && !lesson.get().everExpanded && !general().featureTourOpen;

  return {
    lesson,
    topic,
    field,
    platform: desk.platform,
    steps,
    transcript: {
      get: () => heard,
      set(text: string | null) {
        heard = text;
      },
    },
    ...actions,
    typed: practice.changed,
    tryRealWorld: realWorld.open,
    chooseMode: steering.choose,
    finishTutorial,

    skipStep() {
      if (!isGuarded()) actions.requestSkip('step', needsExpansionConfirm());
    },
    skipTutorial: () => actions.requestSkip('tutorial', needsExpansionConfirm()),
    /** The film that was shown instead has convinced nobody. */
    skipAnyway: () => actions.requestSkip(lesson.get().skipConfirm ?? 'step', true),

    /** Listens as long as the page is signed in; answers how to stop. */
    start: () =>
      listen('DemoFiredEvent', ({ pasted }) => {
        // The word of a try-out that outlived the tutorial has done its part.
        if (pasted && !isOpen) void ask('disarmTutorialDemo');
      }),

    /** The dialog is on screen, or no longer. */
    setOpen(on: boolean) {
      if (on === isOpen) return;
      if (on) {
        open();
        enterStep(stepId());
      } else close();
    },
    /** The step in the store may have changed. */
    follow() {
      if (isOpen && stepId() !== shownStep) enterStep(stepId());
    },

    /** Switches expansion on and gets the first lesson ready: its field must work from the first letter on. */
    async begin(): Promise<void> {
      if (isBeginning) return;
      isBeginning = true;
      track('tutorial_started');
      // Whoever comes back finds the lesson as ready as they left it.
      if (!arming.armed()) lesson.set({ isPreparing: true });
      arming.switchOn();
      await Promise.race([prepareLesson(), pause(PREPARED_WITHIN_MS)]);
      isBeginning = false;
      if (isOpen && stepId() === 'welcome') go(1);
    },

    handleNext() {
      if (isOnExercise() && isGuarded()) return;
      track('tutorial_next_clicked');
      if (hasSecondPart()) outcomes.openSymbolStep();
      else if (general().resourcesTutorialStep >= steps().length - 1) void finishTutorial({ finished: true });
      else go(1);
    },
    handlePrev() {
      const { resourcesTutorialStep: step } = general();
      if (isOnExercise() && lesson.get().symbolStepOpen) {
        track('tutorial_back_clicked', { target: 'part_1' });
        outcomes.backToFirstPart();
      } else if (step > 0) {
        track('tutorial_back_clicked', { target: 'previous_step' });
        go(-1);
      }
    },
    handleSeeMore() {
      if (sessionStorage.getItem('tutorial_see_more_opened') !== '1') {
        sessionStorage.setItem('tutorial_see_more_opened', '1');
        track('tutorial_see_more_opened');
      }
      void store.dispatch(appActions.tutorialSetStep(mainFlowLength(steps())));
    },
    setStep: (index: number) => void store.dispatch(appActions.tutorialSetStep(index)),
  };
};
