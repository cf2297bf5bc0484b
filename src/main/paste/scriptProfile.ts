/** How a family of scripts finds a trigger before the caret. */
export interface ScriptProfile {
  hotkeyCapture: 'word-select' | 'suffix';
  reselect: 'none' | 'rtl-shrink' | 'ltr-shrink';
}

export const DEFAULT_PROFILE: ScriptProfile = {
  hotkeyCapture: 'word-select',
  reselect: 'none',
};

const RIGHT_TO_LEFT: ScriptProfile = {
  hotkeyCapture: 'suffix',
  reselect: 'rtl-shrink',
};
const WITHOUT_SPACES: ScriptProfile = {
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
