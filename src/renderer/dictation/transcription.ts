/** From a finished recording to its text: what it costs, when to ask again, and what to say when it fails. */
import { pause } from '#shared/pause.ts';
import { MAX_RECORDING_SECONDS, maxAffordableDuration } from '#shared/speech/billing.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { postTranscribe, TranscribeError, type TranscribeRequest } from './postTranscribe.ts';

const ALMOST_FULL_SECONDS = 59.95;
const LEAST_SECONDS = 0.01;

const toHundredths = (value: number) => Math.round(value * 100) / 100;

/** The seconds that a recording is billed for: never more than the balance pays. */
export const billedLength = (
  recordedSec: number,
  heldSec: number,
  credits: number,
  enhanced: boolean,
): number => {
  const affordable = maxAffordableDuration(credits, enhanced);
  const wanted = toHundredths(Math.max(recordedSec, heldSec));
  const paid = wanted > affordable ? Math.max(LEAST_SECONDS, affordable) : wanted;
  return paid >= ALMOST_FULL_SECONDS ? MAX_RECORDING_SECONDS : paid;
};

/** A service that is just starting again is back within this time. */
const RETRY_MS = [500, 1000, 2000, 3000];
/** After this long a missing answer is no matter of a moment. */
const QUICK_FAILURE_MS = 5000;

const isPassing = (error: unknown, tookMs: number) =>
  error instanceof TranscribeError && error.status === 0 && tookMs < QUICK_FAILURE_MS;

/** What was said is worth a second try while the service can't be reached. */
export const transcribe = async (request: TranscribeRequest, isWanted: () => boolean) => {
  for (const waitMs of [...RETRY_MS, null]) {
    const started = Date.now();
    try {
      return await postTranscribe(request);
    } catch (error) {
      if (waitMs === null || !isWanted() || !isPassing(error, Date.now() - started)) throw error;
      await pause(waitMs);
    }
  }
  throw new Error('unreachable');
};

export interface Failure {
  code: string;
  /** Key of the text. */
  text: TextKey;
}

export const NO_SPEECH: Failure = { code: 'NO_SPEECH', text: 'whisper.noSpeechDetected' };
export const NETWORK_ERROR: Failure = { code: 'NETWORK_ERROR', text: 'whisper.speechNetworkError' };
export const OUT_OF_CREDITS: Failure = { code: 'OUT_OF_CREDITS', text: 'whisperWindow.insufficientCredits' };
/** Dictation is switched off, for everybody or for this account. */
export const SWITCHED_OFF: Failure = { code: 'FORBIDDEN', text: 'mainProcess.whisperDisabledBody' };
const SOURCE_CHANGED: Failure = { code: 'SPEECH_SOURCE_CHANGED', text: 'companySpeech.sourceChanged' };
const UNAVAILABLE: Failure = { code: 'TRANSCRIPTION_FAILED', text: 'whisper.speechServiceUnavailable' };

const BY_CODE: Record<string, Failure> = {
  SPEECH_SOURCE_CHANGED: SOURCE_CHANGED,
  OUT_OF_CREDITS,
  NO_AUDIO: NO_SPEECH,
  FORBIDDEN: SWITCHED_OFF,
};

/** What the user is told; nothing for a refusal that is no news to anybody. */
export const failureOf = (error: unknown): Failure | undefined => {
  if (!(error instanceof TranscribeError)) return UNAVAILABLE;
  const { code, status } = error;
  if (Object.hasOwn(BY_CODE, code)) return BY_CODE[code];
  if (status === 0) return NETWORK_ERROR;
  return status === 401 || status === 429 || status >= 500 ? UNAVAILABLE : undefined;
};
