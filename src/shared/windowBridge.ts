/** The only door between a page and the main process; the preload publishes it as `window.tandrivel`. */
import type {
  NoticeName,
  NoticePayload,
  PayloadArgs,
  RequestAnswer,
  RequestName,
  RequestPayload,
  SendName,
  SendPayload,
  SyncAnswer,
} from './messages.ts';

/** The questions that a page itself may ask while standing still; the preload asks the others. */
export const PAGE_SYNCS = ['getSecondaryWindowsStatus', 'isTestModeSync'] as const;
export type PageSyncName = (typeof PAGE_SYNCS)[number];

type Listener<N extends NoticeName> = (payload: NoticePayload<N>) => void;

/** A name outside the catalogue is dropped without an error; `invoke` then answers nothing. */
export interface BridgeApi {
  send<N extends SendName>(name: N, ...payload: PayloadArgs<SendPayload<N>>): void;
  sendSync<N extends PageSyncName>(name: N): SyncAnswer<N>;
  invoke<N extends RequestName>(
    name: N,
    ...payload: PayloadArgs<RequestPayload<N>>
  ): Promise<RequestAnswer<N>>;
  /** Answers how to end exactly this subscription. */
  receive<N extends NoticeName>(name: N, listener: Listener<N>): () => void;
  receiveOnce<N extends NoticeName>(name: N, listener: Listener<N>): void;
  removeListener<N extends NoticeName>(name: N, listener: Listener<N>): void;
  removeAll(name: NoticeName): void;
}

export interface WindowBridge {
  isMacOs: boolean;
  platform: string;
  arch: string;
  appVersion: string;
  deviceId: string;
  deviceName: string;
  telemetryMutedForTests: boolean;
  /** Where the service listens, as in "http://127.0.0.1:4100"; empty when unknown. */
  apiServer: string;
  api: BridgeApi;
}

declare global {
  interface Window {
    /** Missing in a plain browser. */
    tandrivel?: WindowBridge;
  }
}
