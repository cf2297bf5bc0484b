/** How a user fires snippets; the matcher and every page decide by the same table. */
import type { ActivationMode, ExpansionStyle, InputLanguageCategory, TriggersState } from './records.ts';

export const ACTIVATION_MODE = { HOTKEY: 'hotkey', INLINE: 'inline' } as const;
export const DEFAULT_ACTIVATION_MODE: ActivationMode = 'inline';

/** The longest trigger key, in characters. */
export const MAX_TRIGGER_KEY_LENGTH = 24;

/** Scripts whose letters are composed as they are typed: no trigger can be recognised in them. */
export const NO_INLINE_STEERED_CATS: readonly InputLanguageCategory[] = [
  'no-inline',
  'devanagari',
  'gurmukhi',
  'tamil',
  'thai',
  'vietnamese',
  'myanmar',
  'khmer',
  'lao',
  'georgian',
  'armenian',
  'ethiopic',
  'tibetan',
];

/** The tutorial has a track of its own for each mode. */
export const TUTORIAL_TRACK = { HOTKEY: 'hotkey', INLINE: 'inline' } as const;

/** Local-storage key of the object whose `activationMode` decides how lists show a trigger. */
export const TRIGGER_DISPLAY_CACHE_KEY = 'triggerDisplayCache';

/** Accounts of earlier versions still hold the old names. */
const LEGACY_MODES = new Map<unknown, ActivationMode>([
  ['as-you-type-based', 'inline'],
  ['trigger-based', 'hotkey'],
]);

export const normalizeActivationMode = (value: unknown): ActivationMode =>
  value === 'hotkey' || value === 'inline' ? value : (LEGACY_MODES.get(value) ?? DEFAULT_ACTIVATION_MODE);

export const normalizeInlineExpansionStyle = (value: unknown): ExpansionStyle =>
  value === 'delimiter' ? 'delimiter' : 'instant';

export const isAsYouTypeBasedActivation = (mode: unknown): boolean =>
  normalizeActivationMode(mode) === 'inline';

export const isTriggerBasedOnlyActivation = (mode: unknown): boolean =>
  normalizeActivationMode(mode) === 'hotkey';

export const isInlineSteerableCategory = (category: InputLanguageCategory | null): boolean =>
  category === null || !NO_INLINE_STEERED_CATS.includes(category);

export const getTutorialTrackKey = (mode: unknown): 'hotkey' | 'inline' =>
  isAsYouTypeBasedActivation(mode) ? TUTORIAL_TRACK.INLINE : TUTORIAL_TRACK.HOTKEY;

/** Triggers without a prefix fire as soon as their last letter is typed, whatever word it belongs to. */
export const expandsInsideWords = (triggers: TriggersState | null | undefined): boolean =>
  isAsYouTypeBasedActivation(triggers?.activationMode) &&
  normalizeInlineExpansionStyle(triggers?.inlineExpansionStyle) === 'instant';
