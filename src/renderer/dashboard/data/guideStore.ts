/**
 * Where the signed-in user stands in the guide to their first snippet. The service keeps it; this copy follows the
 * newest answer only, and a change of account makes everything void that is still on its way.
 */
import { useSyncExternalStore } from 'react';
import { apiClient, type Reply, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { asFailure, HTTP_CODES } from '#renderer/foundation/requestPolicy.ts';
import { readStored, removeStored, writeStored } from '#renderer/foundation/storedValue.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import type { NoticePayload } from '#shared/messages.ts';
import type { Id, SnippetType } from '#shared/records.ts';

type User = Id | null | undefined;
export type GuideAction = 'start' | 'restart' | 'saved' | 'complete' | 'dismiss';
export type GuideStep = 'create' | 'try' | 'done';

export interface GuideSnippetRef {
  id: string;
  name: string;
  key: string;
  prefix: string | null;
  type: SnippetType;
}

export interface OnboardingGuideState {
  eligible: boolean;
  resource: GuideSnippetRef | null;
  /** The guided snippet is gone. */
  resourceMissing: boolean;
  /** Null until the guide has been started. */
  progress: { version: number; step: GuideStep; resourceId: Id | null; dismissed: boolean } | null;
}

export interface OnboardingGuideSnapshot {
  userId: Id | null;
  data: OnboardingGuideState | null;
  /** The last request failed. */
  unavailable: boolean;
  justCompleted: boolean;
  /** A reload was announced and has not finished. */
  awaiting: boolean;
  /** A request for this account has finished, with or without success. */
  answered: boolean;
}

type NewSnippet = { id?: Id; name: string; key: string; prefix?: string | null; type: SnippetType };

const PATH = '/secured/onboarding-guide';
const QUIET = { timeout: 10_000, background: true, bookkeeping: true };

const EMPTY: Readonly<OnboardingGuideSnapshot> = Object.freeze({
  userId: null,
  data: null,
  unavailable: false,
  justCompleted: false,
  awaiting: false,
  answered: false,
});

export const isSameId = (one: unknown, other: unknown): boolean => String(one ?? '') === String(other ?? '');

const pendingKey = (userId: Id) => `onboarding-guide-pending:${userId}`;

const pendingIdOf = (userId: Id): string | null => {
  try {
    const { id } = JSON.parse(readStored(pendingKey(userId)) ?? 'null') ?? {};
    return id ? String(id) : null;
  } catch {
    return null;
  }
};

const call = async (
  send: () => Promise<Reply<Wrapped<OnboardingGuideState | null>>>,
): Promise<OnboardingGuideState | null> => {
  if (!authService.userIsAuthenticated()) throw new Error('no session');
  return (await send()).data?.data ?? null;
};
const read = () => call(() => apiClient.get(PATH, undefined, QUIET));
const patch = (action: GuideAction, resourceId?: Id | null) =>
  call(() => apiClient.patch(PATH, { action, ...(resourceId && { resourceId: String(resourceId) }) }, QUIET));

const statusOf = (error: unknown): number => asFailure(error).response?.status ?? 0;

export const createOnboardingGuideStore = () => {
  let snapshot: OnboardingGuideSnapshot = EMPTY;
  let accountGeneration = 0;
  let requestGeneration = 0;
  let patchChain: Promise<unknown> = Promise.resolve();
  /** The guided snippet, once it has expanded; null as soon as the server knows. */
  let expanded: Id | null = null;
  const listeners = new Set<() => void>();

  const show = (next: OnboardingGuideSnapshot) => {
    snapshot = next;
    for (const listener of [...listeners]) listener();
  };
  const merge = (changes: Partial<OnboardingGuideSnapshot>) => show({ ...snapshot, ...changes });

  const holds = (userId: User) => isSameId(snapshot.userId, userId);

  const setGuideAccount = (userId: User): void => {
    if (holds(userId)) return;
    accountGeneration += 1;
    requestGeneration += 1;
    patchChain = Promise.resolve();
    expanded = null;
    show({ ...EMPTY, userId: userId || null });
  };

  /** Answers whether the request that starts now is still the newest one, for the same account. */
  const beginRequest = () => {
    requestGeneration += 1;
    const [account, number] = [accountGeneration, requestGeneration];
    return () => account === accountGeneration && number === requestGeneration;
  };

  /** After a refusal the service's own record holds. Answers null when it can't be had or has come too late. */
  const readInstead = async (
    isNewest: () => boolean,
    changes: Partial<OnboardingGuideSnapshot>,
  ): Promise<OnboardingGuideState | null> => {
    try {
      const data = await read();
      if (!isNewest()) return null;
      merge({ data, unavailable: false, answered: true, ...changes });
      return data;
    } catch {
      if (isNewest()) merge({ unavailable: true, answered: true, ...changes });
      return null;
    }
  };

  const loadGuide = async (userId: User): Promise<OnboardingGuideState | null> => {
    if (!userId) return null;
    setGuideAccount(userId);
    const isNewest = beginRequest();
    const pending = pendingIdOf(userId);
    try {
      const data = pending ? await patch('saved', pending) : await read();
      if (!isNewest()) return null;
      if (pending) removeStored(pendingKey(userId));
      merge({ data, unavailable: false, awaiting: false, answered: true });
      const waitsFor = data?.progress?.step === 'try' ? data.progress.resourceId : null;
      if (expanded && isSameId(expanded, waitsFor)) void updateGuide(userId, 'complete', waitsFor);
      return data;
    } catch (error) {
      if (!isNewest()) return null;
      const isRefused = [HTTP_CODES.BAD_REQUEST, HTTP_CODES.CONFLICT].includes(statusOf(error) as 400);
      if (pending && isRefused) {
        removeStored(pendingKey(userId));
        return readInstead(isNewest, { awaiting: false });
      }
      merge({ unavailable: true, awaiting: false, answered: true });
      return null;
    }
  };

  const queue = <Result>(task: () => Promise<Result>): Promise<Result> => {
    const result = patchChain.then(task, task);
    patchChain = result.catch(() => undefined);
    return result;
  };

  const updateGuide = (
    userId: User,
    action: GuideAction,
    resourceId?: Id | null,
  ): Promise<OnboardingGuideState | null> => {
    const account = accountGeneration;
    return queue(async () => {
      if (!userId || !holds(userId) || account !== accountGeneration) return null;
      const isNewest = beginRequest();
      try {
        const data = await patch(action, resourceId);
        if (!isNewest()) return null;
        const justCompleted = action === 'complete' && data?.progress?.dismissed !== true;
        merge({ data, unavailable: false, answered: true, justCompleted });
        expanded = null;
        // Sent once more after a new start or an end, the old snippet would bring the guide back.
        if (action !== 'complete') removeStored(pendingKey(userId));
        return data;
      } catch (error) {
        if (!isNewest()) return null;
        if (statusOf(error) === HTTP_CODES.CONFLICT) await readInstead(isNewest, {});
        else merge({ unavailable: true, answered: true });
        return null;
      }
    });
  };

  return {
    setGuideAccount,
    loadGuide,
    updateGuide,
    readGuideSnapshot: (): OnboardingGuideSnapshot => snapshot,
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    snapshotOf: (userId: User): OnboardingGuideSnapshot => (holds(userId) ? snapshot : EMPTY),

    /** The tutorial is about to store its end: until the guide has been read again, nothing else may show. */
    expectGuideReload(userId: User): void {
      if (!userId) return;
      setGuideAccount(userId);
      merge({ awaiting: true });
    },

    /** A snippet has just been created: it becomes the one that the guide tells to try. */
    rememberGuideSnippet(
      userId: User,
      created: NewSnippet,
      { guided = true }: { guided?: boolean } = {},
    ): Promise<OnboardingGuideState | null> {
      if (!userId || !created.id) return Promise.resolve(null);
      const { name, key, prefix = null, type } = created;
      const resource: GuideSnippetRef = { id: String(created.id), name, key, prefix, type };
      writeStored(pendingKey(userId), JSON.stringify(resource));
      track('onboarding_guide_snippet_saved', { guided: guided === true });
      if (!holds(userId)) return Promise.resolve(null);
      const progress = { version: 1, step: 'try' as const, resourceId: resource.id, dismissed: false };
      merge({ data: { eligible: true, resource, resourceMissing: false, progress } });
      return updateGuide(userId, 'saved', resource.id);
    },

    guideAwaitsSnippet(userId: User): boolean {
      if (!userId || !holds(userId) || snapshot.unavailable || snapshot.data?.eligible !== true) return false;
      const { progress } = snapshot.data;
      return !progress || (progress.step === 'create' && progress.dismissed !== true);
    },

    recordGuideExpansion(
      userId: User,
      event: Partial<NoticePayload<'GuideExpandedEvent'>> | undefined,
    ): Promise<OnboardingGuideState | null> {
      const progress = snapshot.data?.progress;
      const isGuided =
        userId &&
        holds(userId) &&
        event?.resourceId &&
        progress?.step === 'try' &&
        isSameId(event.resourceId, progress.resourceId);
      if (!isGuided) return Promise.resolve(null);
      track('onboarding_guide_completed', { mode: event.mode ?? 'unknown' });
      expanded = progress.resourceId;
      return updateGuide(userId, 'complete', progress.resourceId);
    },

    /** The guided snippet may be gone, or have another trigger. */
    refreshGuideAfterSnippetChange(): Promise<OnboardingGuideState | null> {
      const { userId, data } = snapshot;
      if (!userId || !data?.progress?.resourceId) return Promise.resolve(null);
      const account = accountGeneration;
      return queue(async () => (account === accountGeneration && holds(userId) ? loadGuide(userId) : null));
    },

    clearGuideCompletion: (): void => merge({ justCompleted: false }),
  };
};

export const onboardingGuideStore = createOnboardingGuideStore();

export const useOnboardingGuide = (userId: User): OnboardingGuideSnapshot =>
  useSyncExternalStore(onboardingGuideStore.subscribe, () => onboardingGuideStore.snapshotOf(userId));
