/**
 * The overlay's line to the speech service, open as long as somebody is signed in. It carries control messages only.
 * Everything here is about staying connected; what the messages mean is the controller's affair.
 */
import { isCutOff } from '#renderer/foundation/isCutOff.ts';
import { timerBag } from '#shared/timerBag.ts';
import { hasExpired, tokenUserId } from './tokens.ts';

export type SpeechLinkStatus = 'connected' | 'connecting' | 'disconnected';

export interface ServerMessage {
  type?: string;
  requestId?: string;
  sessionId?: string;
  code?: string;
  message?: string;
  reason?: string;
  credits?: number;
}

export interface SpeechLinkNeeds {
  openSocket(address: string, protocols: string[]): WebSocket;
  address(): string;
  readToken(): string | null;
  /** Null: the server gives none. */
  renewToken(): Promise<string | null>;
  /** Tells the window's own view, at once. */
  onStatus(status: SpeechLinkStatus): void;
  /** Tells the main process, which needs not hear of a moment's break. */
  report(status: SpeechLinkStatus): void;
  onOpen(): void;
  onMessage(message: ServerMessage): void;
  onLost(): void;
  log(line: string): void;
}

const PING_MS = 5000;
const CONNECT_TIMEOUT_MS = 20_000;
const WATCHDOG_MS = 2000;
const STUCK_CONNECT_MS = 25_000;
const DRIFT_MS = 10_000;
const SILENCE_MS = 30_000;
const SILENCE_GRACE_MS = 15_000;
const PROBE_QUIET_MS = 5000;
const HEALTHY_UPTIME_MS = 30_000;
const RECONNECT_MS = [0, 2000, 5000];
const FULL_MS = 5000;
const MOST_STREAK = 10;
const DEBOUNCE_MS = 1000;

export type SpeechLink = ReturnType<typeof createSpeechLink>;

export const createSpeechLink = (needs: SpeechLinkNeeds) => {
  const { log } = needs;
  const timers = timerBag();
  const now = () => Date.now();

  let activeSocket: WebSocket | null = null;
  let connecting = false;
  let connectStartedAt = 0;
  let socketOpenedAt = 0;
  let lastInboundAt = now();
  let lastPingAt = 0;
  let socketIdentity: string | null = null;
  /** The server gave this account's session to another program: that one keeps it until the user comes back here. */
  let sessionReplaced = false;
  let reconnectStreak = 0;
  let lastReportedLinkStatus: SpeechLinkStatus | null = null;
  /** The last attempt with it brought no socket: perhaps it is no longer good. */
  let refusedToken: string | null = null;
  /** A new token was refused as well: the line is blocked, and no token will open it. */
  let isBlocked = false;
  /** A refused token for which the server gives no other one. */
  let uselessToken: string | null = null;

  const readToken = () => {
    const token = needs.readToken();
    return token === uselessToken ? null : token;
  };
  const isOpen = () => activeSocket?.readyState === WebSocket.OPEN;
  const isGone = () => !activeSocket || activeSocket.readyState >= WebSocket.CLOSING;

  const report = (status: SpeechLinkStatus, { debounce = true } = {}) => {
    const send = () => {
      timers.stop('report');
      lastReportedLinkStatus = status;
      needs.report(status);
    };
    if (status === 'connected' || !debounce || lastReportedLinkStatus !== 'connected') send();
    else timers.after('report', DEBOUNCE_MS, send);
  };

  const send = (message: object): boolean => {
    if (!isOpen()) return false;
    try {
      activeSocket?.send(JSON.stringify(message));
      return true;
    } catch (error) {
      log(`not sent: ${error}`);
      return false;
    }
  };

  const ping = (): boolean => {
    const sent = send({ type: 'ping', timestamp: now() });
    if (sent) lastPingAt = now();
    return sent;
  };

  const stopConnecting = () => {
    connecting = false;
    connectStartedAt = 0;
  };

  const renewed = async (token: string): Promise<string | null> => {
    // A service that can't be asked may only be starting: the socket will tell.
    const fresh = await needs.renewToken().catch(() => token);
    if (!fresh) uselessToken = token;
    return fresh;
  };

  const begin = (token: string) => {
    let socket: WebSocket;
    try {
      socket = needs.openSocket(needs.address(), ['bearer', token]);
    } catch (error) {
      log(`no socket: ${error}`);
      stopConnecting();
      activeSocket = null;
      needs.onStatus('disconnected');
      return;
    }
    activeSocket = socket;
    // What a replaced socket still has to say is nobody's business.
    const whenNewest =
      <Event>(handle: (event: Event) => void) =>
      (event: Event) => {
        if (socket === activeSocket) handle(event);
      };
    socket.onopen = whenNewest(() => opened(token));
    socket.onerror = whenNewest(() => {
      connecting = false;
    });
    socket.onclose = whenNewest((event: CloseEvent) => closed(event, token));
    socket.onmessage = whenNewest(({ data }: MessageEvent) => received(data));
    timers.after('connect', CONNECT_TIMEOUT_MS, () => {
      if (socket === activeSocket && socket.readyState === WebSocket.CONNECTING)
        socket.close(4002, 'connecting_timeout');
    });
  };

  const connectSpeechSocket = (): void => {
    if (connecting || !isGone()) return;
    const token = readToken();
    if (!token) {
      needs.onStatus('disconnected');
      report('disconnected', { debounce: false });
      return;
    }
    connecting = true;
    connectStartedAt = now();
    const startedAt = connectStartedAt;
    needs.onStatus('connecting');
    report('connecting');
    if ((token !== refusedToken || isBlocked) && !hasExpired(token)) {
      begin(token);
      return;
    }
    void renewed(token).then((fresh) => {
      if (!connecting || connectStartedAt !== startedAt) return;
      if (fresh) {
        begin(fresh);
        return;
      }
      stopConnecting();
      needs.onStatus('disconnected');
      report('disconnected');
    });
  };

  const opened = (token: string) => {
    timers.stop('connect');
    lastInboundAt = now();
    socketOpenedAt = now();
    lastPingAt = 0;
    refusedToken = null;
    isBlocked = false;
    stopConnecting();
    sessionReplaced = false;
    socketIdentity = tokenUserId(token);
    needs.onStatus('connected');
    report('connected');
    timers.every('ping', PING_MS, () => {
      if (!ping()) timers.stop('ping');
    });
    needs.onOpen();
  };

  const received = (data: unknown) => {
    lastInboundAt = now();
    let message: ServerMessage | null = null;
    try {
      message = JSON.parse(String(data));
    } catch {
      log('a message that is not JSON was dropped');
    }
    if (message) needs.onMessage(message);
  };

  const closed = ({ code, reason, wasClean }: CloseEvent, token: string) => {
    timers.stop('connect');
    const uptime = socketOpenedAt ? now() - socketOpenedAt : 0;
    if (!socketOpenedAt) {
      isBlocked = refusedToken !== null;
      refusedToken = token;
    }
    log(`closed: ${code} ${reason || '–'} after ${uptime} ms`);
    stopConnecting();
    socketOpenedAt = 0;
    lastPingAt = 0;
    activeSocket = null;
    socketIdentity = null;
    timers.stop('ping');
    timers.stop('reconnect');
    needs.onStatus('disconnected');
    report('disconnected');
    needs.onLost();
    if (code === 4001 || reason.toUpperCase() === 'SESSION_REPLACED') {
      sessionReplaced = true;
      return;
    }
    const isFull = code === 1008;
    const isHealthy = !isFull && (wasClean || uptime > HEALTHY_UPTIME_MS);
    const streak = isHealthy ? 0 : reconnectStreak;
    reconnectStreak = isHealthy ? 0 : Math.min(streak + 1, MOST_STREAK);
    timers.after('reconnect', isFull ? FULL_MS : RECONNECT_MS[Math.min(streak, 2)]!, connectIfWanted);
  };

  const connectIfWanted = () => {
    if (isGone() && !sessionReplaced && !connecting && readToken()) connectSpeechSocket();
  };

  let lastTick = 0;
  let seenToken: string | null = null;

  const tick = () => {
    const drift = now() - lastTick - WATCHDOG_MS;
    lastTick = now();
    const token = readToken();
    // A new sign-in may take the session back.
    if (token && token !== seenToken) sessionReplaced = false;
    seenToken = token;

    if (isOpen() && socketIdentity !== null) {
      const owner = tokenUserId(token);
      if (!token || (owner !== null && owner !== socketIdentity)) {
        activeSocket?.close(4005, token ? 'identity_changed' : 'logged_out');
        return;
      }
    }
    if (connecting && now() - connectStartedAt > STUCK_CONNECT_MS) stopConnecting();
    if (drift > DRIFT_MS && isOpen() && !ping()) activeSocket?.close(4004, 'drift_probe_failed');
    const isDeaf =
      isOpen() &&
      !sessionReplaced &&
      now() - socketOpenedAt >= SILENCE_GRACE_MS &&
      now() - lastPingAt <= SILENCE_MS &&
      now() - lastInboundAt > SILENCE_MS;
    if (isDeaf) {
      activeSocket?.close(4000, 'stale_inbound');
      return;
    }
    if (!isGone() || timers.has('reconnect')) return;
    if (!isCutOff()) connectIfWanted();
    else needs.onStatus('disconnected');
  };

  const probeSpeechLink = () => {
    if (isGone()) {
      if (!timers.has('reconnect')) connectIfWanted();
      return;
    }
    if (now() - lastInboundAt > PROBE_QUIET_MS && isOpen() && !ping())
      activeSocket?.close(4003, 'probe_failed');
  };
  const probeWhenVisible = () => {
    if (document.visibilityState === 'visible') probeSpeechLink();
  };

  return {
    isOpen,
    send,
    connectSpeechSocket,
    /** The user wants to speak now: earlier failures don't count. */
    connectForPress() {
      if (!isGone() || sessionReplaced || connecting) return;
      timers.stop('reconnect');
      reconnectStreak = 0;
      connectSpeechSocket();
    },
    connectAfterSignIn() {
      sessionReplaced = false;
      timers.stop('reconnect');
      connectSpeechSocket();
    },
    startWatchdog() {
      connectSpeechSocket();
      lastTick = now();
      seenToken = readToken();
      timers.every('watchdog', WATCHDOG_MS, tick);
      window.addEventListener('online', probeSpeechLink);
      window.addEventListener('focus', probeSpeechLink);
      document.addEventListener('visibilitychange', probeWhenVisible);
    },
    /** The socket itself stays open. */
    stop() {
      timers.stopAll();
      window.removeEventListener('online', probeSpeechLink);
      window.removeEventListener('focus', probeSpeechLink);
      document.removeEventListener('visibilitychange', probeWhenVisible);
    },
  };
};
