import { pause } from '#shared/pause.ts';
import type { Kind } from '../action.ts';
import { PLACES } from '../activation.ts';

const CHORD = ['ctrl', 'super'];

/** The key is held while the microphone hears a voice; each recording gets a text of its own. */
export const dictation: Kind = ({ dice, keys, recogniser, serviceReadyAt }) => {
  const text = `Spoken number ${dice.from(1, 1_000_000)}.`;
  const holdMs = dice.from(700, 2500);
  return {
    what: `${holdMs} ms of speech`,
    place: dice.pick(PLACES),
    expected: text,
    readyAt: serviceReadyAt(),
    async run() {
      recogniser.hear = () => text;
      keys.down(...CHORD);
      await pause(holdMs);
      keys.up(...CHORD);
    },
  };
};
