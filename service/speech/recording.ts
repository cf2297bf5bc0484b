import { MAX_RECORDING_SECONDS, SAMPLE_RATE } from '#shared/speech/billing.ts';
import { invalid, Problem, tooLarge } from '../problem.ts';

const HEADER_BYTES = 44;
const BYTES_A_SECOND = SAMPLE_RATE * 2;
/** Less than this is a slip of the finger. */
const SHORTEST_SECONDS = 0.1;

/** Room for the longest recording and what is said until the key is up. */
const RECORDING_LIMIT = 4_000_000;

export const noSpeech = () => new Problem(400, 'NO_AUDIO', 'There is no speech in this recording.');

/** The length in seconds of a recording as the windows make it: 24 kHz, mono, 16 bit. Anything else is refused. */
export const recordingSeconds = (body: unknown): number => {
  if (!Buffer.isBuffer(body) || body.length < HEADER_BYTES) throw noSpeech();
  if (body.length > RECORDING_LIMIT) throw tooLarge('This recording is too long.');
  const isOurs =
    body.toString('latin1', 0, 4) === 'RIFF' &&
    body.toString('latin1', 8, 16) === 'WAVEfmt ' &&
    body.readUInt16LE(20) === 1 &&
    body.readUInt16LE(22) === 1 &&
    body.readUInt32LE(24) === SAMPLE_RATE &&
    body.readUInt16LE(34) === 16;
  if (!isOurs) throw invalid('This recording is not in the form that is understood here.');
  const seconds = (body.length - HEADER_BYTES) / BYTES_A_SECOND;
  if (seconds < SHORTEST_SECONDS) throw noSpeech();
  return seconds;
};

export const billedSeconds = (recorded: number, claimed: number): number =>
  Math.min(MAX_RECORDING_SECONDS, Math.max(recorded, Number.isFinite(claimed) ? claimed : 0));
