/** Everything that the overlay shows. The controller writes it, the view draws it. */
import type { SpeechLinkStatus } from './speechLink.ts';

export type SessionState = 'idle' | 'recording' | 'finalizing' | 'awaiting_release' | 'error';
export type AudioVizMode = 'bars' | 'circular';

export interface InlineNotice {
  type: 'info' | 'warning' | 'error';
  title?: string;
  message: string;
}

export interface OverlayState {
  sessionState: SessionState;
  /** The server's name for the session. */
  sessionId: string | null;
  wsStatus: SpeechLinkStatus;
  hasConnectedOnce: boolean;
  /** Seconds; what is billed, once the recording has ended. */
  recordingTime: number;
  showTimer: boolean;
  credits: number | null;
  creditsAtSessionStart: number | null;
  errorMessage: string | null;
  errorCode: string | null;
  showError: boolean;
  awaitingReleaseMessage: string | null;
  /** Between the end of a recording and its transcript the view has words of its own. */
  statusSuppressed: boolean;
  startInProgress: boolean;
  /** The start waits for the line. */
  startQueuedForSocket: boolean;
  isInitializing: boolean;
  /** The line broke during a session. */
  recoveryMode: boolean;
  inlineNotice: InlineNotice | null;
  analyser: AnalyserNode | null;
  audioVizMode: AudioVizMode;
}

const AT_REST = {
  sessionState: 'idle',
  sessionId: null,
  recordingTime: 0,
  showTimer: false,
  errorMessage: null,
  errorCode: null,
  showError: false,
  awaitingReleaseMessage: null,
  statusSuppressed: true,
  startInProgress: false,
  startQueuedForSocket: false,
  isInitializing: false,
  recoveryMode: false,
} as const satisfies Partial<OverlayState>;

/** No session, no error, nothing under way. */
export const atRest = (): Partial<OverlayState> => AT_REST;

export interface OverlayStore {
  get(): OverlayState;
  set(change: Partial<OverlayState>): void;
  subscribe(listener: () => void): () => void;
}

export const createOverlayStore = (start: Pick<OverlayState, 'credits' | 'audioVizMode'>): OverlayStore => {
  let state: OverlayState = {
    ...AT_REST,
    wsStatus: 'disconnected',
    hasConnectedOnce: false,
    creditsAtSessionStart: start.credits,
    inlineNotice: null,
    analyser: null,
    ...start,
  };
  const listeners = new Set<() => void>();
  return {
    get: () => state,
    set(change) {
      state = { ...state, ...change };
      for (const listener of listeners) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
};
