/** What the little film of an expansion shows, step by step, and for how long. */
export interface DemoScene {
  phase: 'typing' | 'pressing' | 'expanded';
  /** Characters typed so far. */
  typed: number;
}

export const FIRST_SCENE: DemoScene = { phase: 'typing', typed: 0 };

const KEY_MS = 180;
const END_OF_WORD_MS = 350;
const PRESS_MS = 450;
const RESULT_MS = 1400;

export const nextScene = (
  { phase, typed }: DemoScene,
  length: number,
  withHotkey: boolean,
): { afterMs: number; scene: DemoScene } => {
  if (phase === 'expanded') return { afterMs: RESULT_MS, scene: FIRST_SCENE };
  if (phase === 'pressing') return { afterMs: PRESS_MS, scene: { phase: 'expanded', typed } };
  if (typed < length) return { afterMs: KEY_MS, scene: { phase, typed: typed + 1 } };
  return { afterMs: END_OF_WORD_MS, scene: { phase: withHotkey ? 'pressing' : 'expanded', typed } };
};
