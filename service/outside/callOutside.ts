import { setTimeout as pause } from 'node:timers/promises';
import { Problem } from '../problem.ts';
import { type Posted, post } from './post.ts';

/** What an endpoint outside can't deliver. Never 401, 500 or 503: the windows would sign out or report maintenance. */
export const outsideFailed = (message: string, status: 502 | 504 = 502) =>
  new Problem(status, 'OUTSIDE_FAILED', message);

const STARTING_PAUSE_MS = 1500;

interface OutsideCall {
  /** How messages name it, such as "AI service". */
  name: string;
  url: string;
  key?: string | undefined;
  body: Posted;
  timeoutMs: number;
  hungUp: AbortSignal;
}

/**
 * Posts to a model or recogniser and answers its JSON. One that is still starting is asked again until the
 * time is over. What an endpoint says about a refusal stays here: it may quote the request or the key.
 */
export const callOutside = async ({
  name,
  url,
  key,
  body,
  timeoutMs,
  hungUp,
}: OutsideCall): Promise<unknown> => {
  const timeout = AbortSignal.timeout(timeoutMs);
  const signal = AbortSignal.any([timeout, hungUp]);
  try {
    for (;;) {
      const { ok, status, text } = await post(url, { ...body, key, signal });
      if (ok) return JSON.parse(text);
      if (status !== 503) throw refusal(name, status);
      await pause(STARTING_PAUSE_MS, undefined, { signal });
    }
  } catch (error) {
    if (error instanceof Problem) throw error;
    if (timeout.aborted) throw outsideFailed(`The ${name} did not answer in time.`, 504);
    throw error instanceof SyntaxError
      ? outsideFailed(`The ${name} answered something that is no answer.`)
      : outsideFailed(`The ${name} can not be reached.`);
  }
};

const refusal = (name: string, status: number) => {
  if (status === 401 || status === 403) return outsideFailed(`The ${name} refused the key of this server.`);
  if (status === 429)
    return new Problem(429, 'RATE_LIMITED', `The ${name} is busy. Please try again in a moment.`);
  return outsideFailed(`The ${name} refused the request (status ${status}).`);
};
