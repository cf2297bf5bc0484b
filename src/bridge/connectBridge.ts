import {
  isNotice,
  isRequest,
  isSend,
  type NoticeName,
  type SyncAnswer,
  type SyncName,
} from '#shared/messages.ts';
import { PAGE_SYNCS, type WindowBridge } from '#shared/windowBridge.ts';

type TransportListener = (event: unknown, payload: unknown) => void;

/** What the bridge needs of the shell's message port. */
export interface Transport {
  send(name: string, payload?: unknown): void;
  sendSync(name: string): unknown;
  invoke(name: string, payload?: unknown): Promise<unknown>;
  on(name: string, listener: TransportListener): unknown;
  removeListener(name: string, listener: TransportListener): unknown;
}

export interface PageProcess {
  platform: string;
  arch: string;
  env: Record<string, string | undefined>;
}

/** The bridge's facts and the operations that reach the main process. */
export interface BridgeParts {
  facts: Omit<WindowBridge, 'api'>;
  send(name: string, payload?: unknown): void;
  sendSync(name: string): unknown;
  invoke(name: string, payload?: unknown): Promise<unknown>;
  /** Answers how to end the subscription, or nothing for an unlisted name. */
  subscribe(name: string, listener: (payload: unknown) => void): (() => void) | undefined;
}

/** The user has pressed for it, maybe before the page listens: the first listener gets the last one. */
const KEPT: NoticeName = 'ExecuteResourceRequest';

const pageSyncs: readonly string[] = PAGE_SYNCS;

export const connectBridge = (
  transport: Transport,
  { platform, arch, env }: PageProcess,
  embeddedVersion: string,
): BridgeParts => {
  const ask = <N extends SyncName>(name: N): SyncAnswer<N> | undefined => {
    try {
      return transport.sendSync(name) as SyncAnswer<N>;
    } catch {
      return undefined;
    }
  };
  const text = (value: unknown): string => (typeof value === 'string' ? value : '');

  const identity = ask('readDeviceIdentity');
  const known = typeof identity?.id === 'string';

  let kept: { payload: unknown } | undefined;
  const keep: TransportListener = (_event, payload) => {
    kept = { payload };
  };
  transport.on(KEPT, keep);

  return {
    facts: {
      isMacOs: platform === 'darwin',
      platform,
      arch,
      appVersion: embeddedVersion || text(ask('getAppVersion')) || 'unknown',
      deviceId: known ? identity.id : '',
      deviceName: known ? text(identity.name) : '',
      telemetryMutedForTests: env.ZQ_TEST_MODE === '1' && env.ZQ_TEST_TELEMETRY !== '1',
      apiServer: text(ask('readApiServer')),
    },
    send(name, payload) {
      if (isSend(name)) transport.send(name, payload);
    },
    sendSync: (name) => (pageSyncs.includes(name) ? transport.sendSync(name) : undefined),
    invoke: async (name, payload) => (isRequest(name) ? transport.invoke(name, payload) : undefined),
    subscribe(name, listener) {
      if (!isNotice(name)) return undefined;
      const notice: NoticeName = name;
      const deliver: TransportListener = (_event, payload) => listener(payload);
      transport.on(notice, deliver);
      if (notice === KEPT) {
        transport.removeListener(KEPT, keep);
        if (kept) listener(kept.payload);
        kept = undefined;
      }
      return () => {
        transport.removeListener(notice, deliver);
      };
    },
  };
};
