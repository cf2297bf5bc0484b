/** Sends one recording to the service, whole, and answers what was said. */
import type { Id } from '#shared/records.ts';
import type { BillingOwner } from '../credits/speechCreditSource.ts';
import { httpClient } from '../foundation/apiClient.ts';
import { appConfig } from '../foundation/appConfig.ts';
import { authService } from '../foundation/authService.ts';
import { ask } from '../foundation/bridge.ts';
import { asFailure } from '../foundation/requestPolicy.ts';
import type { PcmBuffer } from './pcmBuffer.ts';
import { renewToken } from './tokens.ts';

const TIMEOUT_MS = 60_000;

export interface TranscribeRequest {
  pcm: PcmBuffer;
  frontendDurationSec: number;
  /** Null: the service finds out. */
  language: string | null;
  enhanced: boolean;
  billingOwner?: BillingOwner;
  companyId?: Id | null;
  sessionId: string | null;
  appVersion: string;
  appOs: string;
  /** Nobody waits for the transcript any more. */
  signal?: AbortSignal;
}

export interface TranscribeResult {
  text: string;
  remainingCredits?: number;
  creditsCharged?: number;
  model?: string;
  latencyMs?: number;
}

export class TranscribeError extends Error {
  override name = 'TranscribeError';
  readonly code: string;
  /** The answer's status; 0 when none came. */
  readonly status: number;
  readonly payload: unknown;

  constructor(code: string, status: number, message: string, payload?: unknown) {
    super(message);
    this.code = code;
    this.status = status;
    this.payload = payload;
  }
}

const log = (line: string) => void ask('mirrorPageLog', `[transcribeHttp] ${line}`);

const headersFor = (request: TranscribeRequest, token: string): Record<string, string> => {
  const { billingOwner = 'user', companyId, language, sessionId, appVersion, appOs } = request;
  const given = {
    'X-Language': language,
    'X-Speech-Company-Id': billingOwner === 'company' ? companyId : null,
    'X-Session-Id': sessionId,
    'X-App-Version': appVersion,
    'X-App-Os': appOs,
  };
  return {
    'Content-Type': 'application/octet-stream',
    Authorization: `Bearer ${token}`,
    'X-Audio-Format': 'wav',
    'X-Enhanced': String(request.enhanced),
    'X-Speech-Credit-Owner': billingOwner,
    'X-Frontend-Duration': request.frontendDurationSec.toFixed(2),
    ...Object.fromEntries(
      Object.entries(given).flatMap(([name, value]) => (value ? [[name, String(value)]] : [])),
    ),
  };
};

const errorFrom = (error: unknown): TranscribeError => {
  const { message, code, response } = asFailure(error);
  const body = response?.data as { code?: string; message?: string } | undefined;
  const status = response?.status ?? 0;
  log(`failed: ${JSON.stringify({ status, code: body?.code, client: code })}`);
  return new TranscribeError(
    body?.code || 'TRANSCRIPTION_FAILED',
    status,
    body?.message || message || 'Transcription failed',
    body,
  );
};

export const postTranscribe = async (request: TranscribeRequest): Promise<TranscribeResult> => {
  const wav = request.pcm.toWavBlob();
  const send = async (token: string): Promise<TranscribeResult> => {
    const started = performance.now();
    const { data } = await httpClient.post<TranscribeResult>(
      `${appConfig.api.baseApi}/secured/whisper/transcribe`,
      wav,
      {
        timeout: TIMEOUT_MS,
        headers: headersFor(request, token),
        ...(request.signal ? { signal: request.signal } : {}),
      },
    );
    const tookMs = Math.round(performance.now() - started);
    log(`${tookMs} ms (server ${data.latencyMs} ms), ${data.text?.length} characters, ${data.model}`);
    return data;
  };

  const token = authService.getLocalStorageItem('accessToken');
  if (!token) throw new TranscribeError('UNAUTHORIZED', 401, 'No access token available');
  log(`POST ${wav.size} bytes, ${request.frontendDurationSec.toFixed(2)} s`);
  try {
    return await send(token);
  } catch (error) {
    const failure = errorFrom(error);
    if (failure.status !== 401) throw failure;
    // The token may have run out in a long sleep: what was said must not be lost for it.
    const renewed = await renewToken().catch((refused) => {
      throw errorFrom(refused);
    });
    if (!renewed) throw failure;
    return send(renewed).catch((again) => {
      throw errorFrom(again);
    });
  }
};
