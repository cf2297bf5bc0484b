import { computeBilledCredits } from '#shared/speech/billing.ts';
import { holdsSpeech } from '#shared/speech/holdsSpeech.ts';
import { refuseBanned } from '../ai/aiBan.ts';
import { type Pool, type Run, settleFailure, settleRun, whileAffordable } from '../ai/credits.ts';
import { bare } from '../http/answer.ts';
import { type Route, type SignedInCall, user } from '../http/route.ts';
import { refuseSwitchedOff } from '../notices/serverSettings.ts';
import { outsideFailed } from '../outside/callOutside.ts';
import { needOutside } from '../outside/needOutside.ts';
import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import { recognise } from './recognise.ts';
import { billedSeconds, noSpeech, recordingSeconds } from './recording.ts';
import { createRepeatedUploads } from './repeatedUploads.ts';
import { isInSession, speechConnectionRoutes, whileTranscribing } from './speechConnections.ts';
import { speechPool } from './speechPool.ts';

const LANGUAGE = /^[a-z]{2,3}$/;

interface Transcript {
  text: string;
  remainingCredits: number;
  creditsCharged: number;
  model: string;
  latencyMs: number;
}

const uploads = new WeakMap<Service, ReturnType<typeof createRepeatedUploads<Transcript>>>();

const uploadsOf = (service: Service) => {
  const known = uploads.get(service) ?? createRepeatedUploads<Transcript>();
  uploads.set(service, known);
  return known;
};

const settle = async (
  call: SignedInCall,
  pool: Pool,
  run: Omit<Run, 'status'> & { model: string },
  price: number,
  listen: () => Promise<string>,
): Promise<Transcript> => {
  const started = performance.now();
  let text: string;
  try {
    text = await listen();
    if (call.hungUp.aborted) throw outsideFailed('Nobody waits for this transcript any more.');
    if (!holdsSpeech(text)) throw noSpeech();
  } catch (error) {
    settleFailure(call, pool, 'speech', run, error);
    throw error;
  }
  const done = { ...run, status: 'completed', wordCount: text.split(/\s+/).length } as const;
  const { charged, left } = settleRun(call.service, pool, 'speech', done, price);
  return {
    text,
    remainingCredits: left,
    creditsCharged: charged,
    model: run.model,
    latencyMs: Math.round(performance.now() - started),
  };
};

const transcribe = async (call: SignedInCall) => {
  const { service, caller, headers, body, hungUp } = call;
  const settings = needOutside(service, 'speech', caller.accountId);
  const recorded = recordingSeconds(body);
  const wav = body as Buffer;
  const asked = headers['x-language']?.toLowerCase();
  const language = asked && LANGUAGE.test(asked) ? asked : undefined;
  const repeated = uploadsOf(service);
  const key = repeated.keyOf(caller.accountId, language, wav);
  const known = repeated.find(key);
  if (known) return bare(known);
  refuseBanned(service, caller.accountId);
  // Whoever was speaking when the switch was turned keeps what they said.
  if (!isInSession(service, caller.accountId, headers['x-session-id'])) refuseSwitchedOff(service);

  const owner = headers['x-speech-credit-owner'] === 'company' ? 'company' : 'user';
  const pool = speechPool(service, caller.accountId, owner, headers['x-speech-company-id']);
  if (!pool) throw new Problem(409, 'SPEECH_SOURCE_CHANGED', 'Your company no longer pays for dictation.');

  const seconds = billedSeconds(recorded, Number(headers['x-frontend-duration']));
  const run = {
    featureType: 'whisper' as const,
    model: settings.model,
    language,
    durationSeconds: seconds,
    appVersion: headers['x-app-version']?.slice(0, 50),
    appOs: headers['x-app-os']?.slice(0, 50),
    whisperLanguage: language ?? 'auto',
  };
  const price = computeBilledCredits(seconds, headers['x-enhanced'] !== 'false');
  const answer = await whileAffordable(service, pool, 'speech', price, () =>
    settle(call, pool, run, price, () => recognise(settings, { wav, language, hungUp })),
  );
  repeated.keep(key, answer);
  return bare(answer);
};

export const speechRoutes: Route[] = [
  user('POST /secured/whisper/transcribe', (call) =>
    whileTranscribing(call.service, call.caller.accountId, () => transcribe(call)),
  ),
  ...speechConnectionRoutes,
];
