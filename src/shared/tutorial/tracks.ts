/** The steps of the first tutorial in their order, for each way of firing snippets, and the films that go with them. */
import {
  ACTIVATION_MODE,
  getTutorialTrackKey,
  normalizeActivationMode,
  TUTORIAL_TRACK,
} from '../activationModes.ts';

export { ACTIVATION_MODE, getTutorialTrackKey, TUTORIAL_TRACK };

export type TutorialTrack = 'hotkey' | 'inline';

export const TUTORIAL_TRACKS = {
  hotkey: { s3Folder: 'trigger-based', pathChoicePreviewKey: 'path-choice-preview' },
  inline: { s3Folder: 'as-you-type-based', pathChoicePreviewKey: 'path-choice-preview' },
} as const;
export const TUTORIAL_TRACK_KEYS: readonly TutorialTrack[] = ['hotkey', 'inline'];

const step = <Id extends string>(id: Id, stepLabelKey: string, isActiveInMainSteps = false) => ({
  id,
  stepLabelKey,
  isActiveInMainSteps,
});

export const STEP_SEQUENCE = [
  step('welcome', 'step1', true),
  step('activateResource', 'step2', true),
  step('aiSpeech', 'step3', true),
  step('aiTyping', 'step16', true),
  step('worksEverywhere', 'step14', true),
  step('importLibrary', 'step18'),
  step('aiChat', 'step5'),
  step('segmentedPaste', 'step15'),
  step('triggers', 'step8'),
  step('replacements', 'step10'),
  step('quickAccess', 'step11'),
  step('aiCommands', 'step7'),
  step('aiEnhance', 'step6'),
  step('teams', 'step9'),
  step('previewResources', 'step12'),
  step('referFriend', 'step13'),
];

export type TutorialStepId = (typeof STEP_SEQUENCE)[number]['id'];

export const VIDEO_BY_STEP_ID: Readonly<Record<TutorialStepId | 'pathChoice', string | null>> = {
  welcome: null,
  pathChoice: null,
  activateResource: 'activate-snippet',
  aiSpeech: null,
  aiTyping: null,
  worksEverywhere: 'works-everywhere',
  importLibrary: null,
  aiChat: 'ai-chat',
  segmentedPaste: 'multi-step-snippets',
  triggers: 'triggers',
  replacements: 'replacements',
  quickAccess: 'quick-access',
  aiCommands: 'ai-commands',
  aiEnhance: 'ai-enhance',
  teams: 'teams',
  previewResources: 'preview-snippets',
  referFriend: 'refer-friend',
};

/** Where a track has a film of its own for a step. */
export const TRACK_VIDEO_OVERRIDE: Readonly<Record<TutorialTrack, Partial<Record<string, string>>>> = {
  hotkey: {},
  inline: {},
};

/** Typed triggers have no preview. */
const LEFT_OUT: Readonly<Record<TutorialTrack, readonly TutorialStepId[]>> = {
  hotkey: [],
  inline: ['previewResources'],
};

/** A build without its own store of films shows none. */
export const TUTORIAL_S3_ROOT: string = import.meta.env?.VITE_TUTORIAL_VIDEOS ?? '';
/** A new value makes every client fetch the films again. */
export const TUTORIAL_S3_CACHE_BUSTER = '2.3.0';

const isTrack = (value: unknown): value is TutorialTrack => value === 'hotkey' || value === 'inline';

export const buildTutorialVideoUrl = (
  track: unknown,
  videoKey: string | null | undefined,
  root = TUTORIAL_S3_ROOT,
): string | null =>
  videoKey && root && isTrack(track)
    ? `${root}/resource-tutorials/${TUTORIAL_TRACKS[track].s3Folder}/${videoKey}.mp4?v=${TUTORIAL_S3_CACHE_BUSTER}`
    : null;

export const buildPathChoicePreviewUrl = (track: unknown, root = TUTORIAL_S3_ROOT): string | null =>
  isTrack(track) ? buildTutorialVideoUrl(track, TUTORIAL_TRACKS[track].pathChoicePreviewKey, root) : null;

export const getVideoKeyForStep = (id: string, track: unknown): string | null =>
  (isTrack(track) ? TRACK_VIDEO_OVERRIDE[track][id] : undefined) ??
  (VIDEO_BY_STEP_ID as Record<string, string | null>)[id] ??
  null;

export const buildTutorialFlow = (trackKey: TutorialTrack) =>
  STEP_SEQUENCE.filter(({ id }) => !LEFT_OUT[trackKey].includes(id)).map((kept, appStepIndex) => {
    const videoKey = getVideoKeyForStep(kept.id, trackKey);
    return { ...kept, trackKey, appStepIndex, videoKey, videoSrc: buildTutorialVideoUrl(trackKey, videoKey) };
  });

export type TutorialFlowStep = ReturnType<typeof buildTutorialFlow>[number];

export const tutorialFlows: Readonly<Record<TutorialTrack, readonly TutorialFlowStep[]>> = {
  hotkey: buildTutorialFlow('hotkey'),
  inline: buildTutorialFlow('inline'),
};

export const getOrderedSteps = (track: unknown): readonly TutorialFlowStep[] =>
  tutorialFlows[isTrack(track) ? track : 'hotkey'];

export const getMainSteps = (flow: readonly TutorialFlowStep[]): TutorialFlowStep[] =>
  flow.filter(({ isActiveInMainSteps }) => isActiveInMainSteps);

export const mainFlowLength = (flow: readonly TutorialFlowStep[]): number => getMainSteps(flow).length;

/** For the video player; null where there is no film, nor a place for one. */
export const buildVideoOptions = ({ videoSrc }: Pick<TutorialFlowStep, 'videoSrc'>) =>
  videoSrc ? { sources: [{ src: videoSrc, type: 'video/mp4' }] } : null;

export const getStepAt = (track: unknown, index: number): TutorialFlowStep | undefined =>
  getOrderedSteps(track)[index];

export const getStepById = (track: unknown, id: string): TutorialFlowStep | undefined =>
  getOrderedSteps(track).find((one) => one.id === id);

const NUMBERED_HEAD = /^[^:：]*\d[^:：]*[:：]\s*/;
const HEAD_WORD = /^[^\s:：]{1,12}\s?[:：]\s*/;

/** The labels carry numbers of an earlier order; what follows them may begin small. */
export const stripOrdinal = (label: string): string =>
  label
    .replace(NUMBERED_HEAD, '')
    .replace(HEAD_WORD, '')
    .replace(/^\p{Ll}/u, (letter) => letter.toUpperCase());

export const numberedStepLabels = (labels: readonly string[]): string[] =>
  labels.map((label, index) => `${index + 1}. ${stripOrdinal(label)}`);

export const pathChoiceCopyKey = (mode: unknown): string =>
  `tutorialModal.pathChoice.${TUTORIAL_TRACKS[normalizeActivationMode(mode)].s3Folder}`;
