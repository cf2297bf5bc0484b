/** How a family of scripts deletes a typed trigger and finds one before the caret. */
export interface ScriptProfile {
  inlineDelete: 'backspace' | 'select-replace';
  hotkeyCapture: 'word-select' | 'suffix';
  reselect: 'none' | 'rtl-shrink' | 'ltr-shrink';
}

export const DEFAULT_PROFILE: ScriptProfile = {
  inlineDelete: 'backspace',
  hotkeyCapture: 'word-select',
  reselect: 'none',
};

const RIGHT_TO_LEFT: ScriptProfile = {
  inlineDelete: 'select-replace',
  hotkeyCapture: 'suffix',
  reselect: 'rtl-shrink',
};
const WITHOUT_SPACES: ScriptProfile = {
  inlineDelete: 'backspace',
  hotkeyCapture: 'suffix',
  reselect: 'ltr-shrink',
};

const PROFILES = new Map([
  ...['arabic', 'hebrew'].map((category) => [category, RIGHT_TO_LEFT] as const),
  ...['cjk', 'thai', 'lao', 'khmer', 'myanmar', 'tibetan'].map(
    (category) => [category, WITHOUT_SPACES] as const,
  ),
]);

/** The profile of the active keyboard's input-language category. */
export const profileFor = (category: string | null): ScriptProfile =>
  PROFILES.get(category ?? '') ?? DEFAULT_PROFILE;
