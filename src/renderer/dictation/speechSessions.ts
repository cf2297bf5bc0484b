/**
 * Each press of the dictation key is a generation. Whatever arrives late (a microphone, an answer of the server, a
 * transcript) asks here whether it still belongs to what the user is doing.
 */
import type { TutorialSpeechContext } from '#shared/records.ts';

const KEPT_GENERATIONS = 8;
const KEPT_REQUESTS = 8;

const SESSION_CODES = ['OVERLAY_NOT_OPEN', 'SESSION_BUSY', 'RATE_LIMITED', 'CREDIT_CHECK_FAILED'];
const CREDIT_CODES = ['OUT_OF_CREDITS', 'INSUFFICIENT_CREDITS'];

/** An awaited step ended after its press was stopped or replaced: nothing is to be shown or changed. */
export class StaleSessionError extends Error {
  override name = 'StaleSessionError';
  override message = 'speech session stopped or replaced';
}

export const isStaleSessionError = (error: unknown): boolean =>
  (error as { name?: unknown } | null)?.name === 'StaleSessionError';

export type Route =
  { kind: 'drop' } | { kind: 'paste' } | { kind: 'tutorial'; context: TutorialSpeechContext };
export type Claim =
  { kind: 'accept'; generation: number } | { kind: 'ignore'; reason: 'unknown' | 'none-pending' | 'stale' };

/** What the server says of a session that it will not begin. */
export interface SessionFailure {
  type?: string;
  code?: string;
  reason?: string;
  requestId?: string;
}

export type SpeechSessions = ReturnType<typeof createSpeechSessions>;

export const createSpeechSessions = () => {
  let generation = 0;
  const stopped = new Set<number>();
  const tutorial = new Map<number, TutorialSpeechContext>();
  let uploading: number | null = null;
  let resets: { requestId: string; generation: number }[] = [];
  let resetSeq = 0;
  let serverEchoesIds = false;

  const prune = () => {
    for (const held of [stopped, tutorial])
      for (const old of [...held.keys()]) if (old < generation - KEPT_GENERATIONS) held.delete(old);
  };

  const isLive = (asked: number) => asked === generation && !stopped.has(asked);

  const tutorialFor = (asked = generation): TutorialSpeechContext | null => {
    const context = isLive(asked) ? tutorial.get(asked) : undefined;
    return context ? { ...context } : null;
  };

  const judge = (request: { generation: number } | undefined, missing: 'unknown' | 'none-pending'): Claim => {
    if (!request) return { kind: 'ignore', reason: missing };
    return isLive(request.generation)
      ? { kind: 'accept', generation: request.generation }
      : { kind: 'ignore', reason: 'stale' };
  };
  const pendingWith = (requestId: string) => resets.find((request) => request.requestId === requestId);
  const dropResetRequest = (requestId: string) => {
    resets = resets.filter((request) => request.requestId !== requestId);
  };

  const judgeResetReply = (requestId: string) => judge(pendingWith(requestId), 'unknown');

  const claimResetReply = (requestId?: string): Claim => {
    if (requestId) {
      serverEchoesIds = true;
      const claim = judgeResetReply(requestId);
      dropResetRequest(requestId);
      return claim;
    }
    // A server that repeats our ids never answers without one.
    if (serverEchoesIds) return { kind: 'ignore', reason: 'unknown' };
    return judge(resets.shift(), 'none-pending');
  };

  return {
    current: () => generation,
    begin(context?: TutorialSpeechContext | null): number {
      generation += 1;
      if (typeof context?.visitId === 'string' && Number.isFinite(context.attemptId))
        tutorial.set(generation, { visitId: context.visitId, attemptId: context.attemptId });
      prune();
      return generation;
    },
    forceStop() {
      stopped.add(generation);
      prune();
    },
    isStopped: (asked: number) => stopped.has(asked),
    isLive,
    tutorialFor,
    route(asked: number): Route {
      if (!isLive(asked)) return { kind: 'drop' };
      const context = tutorialFor(asked);
      return context ? { kind: 'tutorial', context } : { kind: 'paste' };
    },

    startUpload(): number | null {
      if (!isLive(generation) || uploading === generation) return null;
      uploading = generation;
      return generation;
    },
    finishUpload(ended: number) {
      if (uploading === ended) uploading = null;
    },
    uploadInFlight: () => uploading === generation,
    anyUploadInFlight: () => uploading !== null,

    /** Awaits one step of a press; `cleanUp` gets a result that nobody wants any more. */
    async forSession<Result>(
      asked: number,
      operation: Promise<Result>,
      cleanUp?: (result: Result) => void,
    ): Promise<Result> {
      let result: Result;
      try {
        result = await operation;
      } catch (error) {
        throw isLive(asked) ? error : new StaleSessionError();
      }
      if (isLive(asked)) return result;
      try {
        cleanUp?.(result);
      } catch {
        // A result that comes too late is thrown away anyway.
      }
      throw new StaleSessionError();
    },

    newResetRequest(asked: number): string {
      resetSeq += 1;
      const requestId = `r${asked}x${resetSeq}`;
      resets = [...resets, { requestId, generation: asked }].slice(-KEPT_REQUESTS);
      return requestId;
    },
    dropResetRequest,
    dropAllResetRequests() {
      resets = [];
    },
    connectionLost() {
      resets = [];
      serverEchoesIds = false;
    },
    claimResetReply,
    judgeResetReply,
    /** Nothing when the message does not answer the start of a session. */
    claimResetFailure(message?: SessionFailure | null): Claim | null {
      if (!message) return null;
      const { type, reason, requestId } = message;
      const code = (message.code ?? '').toUpperCase();
      if (requestId) {
        serverEchoesIds = true;
        const mayGoOn = type === 'error' && CREDIT_CODES.includes(code);
        return mayGoOn ? judgeResetReply(requestId) : claimResetReply(requestId);
      }
      if (serverEchoesIds || resets.length === 0) return null;
      const answersStart =
        (type === 'error' && SESSION_CODES.includes(code)) ||
        (type === 'session_ended' && reason === 'out_of_credits_session_start');
      return answersStart ? claimResetReply() : null;
    },
  };
};
