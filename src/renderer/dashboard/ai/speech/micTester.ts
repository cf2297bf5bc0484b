/** Lists the microphones and listens to the chosen one. Plain code; the panel draws its state. */
import { tDirect } from '#renderer/foundation/translation.tsx';
import {
  buildAudioConstraints,
  isSystemDefaultMic,
  openMicrophone,
  readMicDevicePref,
  SYSTEM_DEFAULT_MIC,
  writeMicDevicePref,
} from '#renderer/speech/micDevice.ts';
import { micAdvice } from '#renderer/speech/micErrors.ts';
import { requestToken } from '#shared/requestToken.ts';
import { createHearing, type HearingStatus } from './hearing.ts';
import { chosenDevice, inputDevicesOf } from './inputDevices.ts';

export interface MicTestState {
  running: boolean;
  devices: MediaDeviceInfo[];
  selection: string;
  systemDefaultName: string;
  permission: 'unknown' | 'granted' | 'denied' | 'prompt';
  level: number;
  status: 'init' | 'error' | HearingStatus;
  /** What can be done about it, or the platform's own words; empty when there are none. */
  errorText: string | null;
}

const REFUSALS = ['NotAllowedError', 'SecurityError'];

const messageOf = (error: unknown): string => {
  const advice = micAdvice(error);
  if (advice) return tDirect(advice);
  return error instanceof Error ? error.message : '';
};

interface MicTesterOptions {
  /** Otherwise the test waits for the button. */
  startsByItself: boolean;
  onVerified?(): void;
}

export const createMicTester = ({ startsByItself, onVerified }: MicTesterOptions) => {
  let state: MicTestState = {
    running: startsByItself,
    devices: [],
    selection: '',
    systemDefaultName: '',
    permission: 'unknown',
    level: 0,
    status: 'init',
    errorText: null,
  };
  const listeners = new Set<() => void>();
  const runs = requestToken();
  let endRun = () => {};
  /** What the present run listens to; empty while there is none. */
  let heardDevice = '';
  /** Somebody sees the panel. Nothing may open a microphone after that. */
  let isShown = false;

  const set = (change: Partial<MicTestState>) => {
    state = { ...state, ...change };
    for (const listener of listeners) listener();
  };

  const stopRun = () => {
    runs.cancel();
    endRun();
    endRun = () => {};
    heardDevice = '';
  };

  const wantedDevice = () => {
    const { selection, permission, systemDefaultName } = state;
    if (!state.running || permission !== 'granted' || !selection) return '';
    return isSystemDefaultMic(selection) ? `${selection} ${systemDefaultName}` : selection;
  };

  /** Listens to whatever is to be heard now. */
  const follow = () => {
    const wanted = wantedDevice();
    if (!isShown || wanted === heardDevice) return;
    if (wanted) void startRun();
    else stopRun();
  };

  const verify = () => {
    try {
      onVerified?.();
    } catch (error) {
      console.warn('[micTest] onVerified failed', error);
    }
  };

  const listenTo = (stream: MediaStream) => {
    const context = new AudioContext();
    const analyser = context.createAnalyser();
    analyser.fftSize = 2048;
    analyser.smoothingTimeConstant = 0.3;
    context.createMediaStreamSource(stream).connect(analyser);
    const hear = createHearing(performance.now());
    const samples = new Uint8Array(2048);
    let frame = 0;
    const measure = () => {
      analyser.getByteTimeDomainData(samples);
      const heard = hear(samples, performance.now());
      const isNews = heard.status === 'heard' && state.status !== 'heard';
      set(heard);
      if (isNews) verify();
      frame = requestAnimationFrame(measure);
    };
    frame = requestAnimationFrame(measure);
    return () => {
      cancelAnimationFrame(frame);
      for (const track of stream.getTracks()) track.stop();
      void context.close().catch(() => {});
    };
  };

  const startRun = async () => {
    stopRun();
    const isCurrent = runs.next();
    heardDevice = wantedDevice();
    set({ errorText: null, level: 0, status: 'init' });
    try {
      const stream = await openMicrophone(buildAudioConstraints({ id: state.selection }));
      if (!isCurrent()) {
        for (const track of stream.getTracks()) track.stop();
        return;
      }
      endRun = listenTo(stream);
      set({ permission: 'granted' });
      // The microphones' names can be read only now.
      await readDevices();
      if (isCurrent()) heardDevice = wantedDevice();
    } catch (error) {
      if (!isCurrent()) return;
      const isRefused = REFUSALS.includes((error as Error).name);
      set({
        status: 'error',
        errorText: messageOf(error),
        ...(isRefused ? { permission: 'denied' } : {}),
      });
    }
  };

  const readDevices = async () => {
    try {
      const { inputs, systemDefaultName } = inputDevicesOf(await navigator.mediaDevices.enumerateDevices());
      const offered = inputs.length ? [SYSTEM_DEFAULT_MIC, ...inputs.map(({ deviceId }) => deviceId)] : [];
      const isOffered = state.selection !== '' && offered.includes(state.selection);
      const selection = isOffered ? state.selection : chosenDevice(inputs, readMicDevicePref());
      set({ devices: inputs, systemDefaultName, selection });
    } catch (error) {
      set({ errorText: messageOf(error) });
    }
  };

  const followPermission = async () => {
    try {
      const answer = await navigator.permissions.query({ name: 'microphone' as PermissionName });
      const take = () => {
        set({ permission: answer.state });
        follow();
      };
      answer.onchange = take;
      take();
    } catch {
      // Not every platform tells; the start button asks.
    }
  };

  const stop = () => {
    stopRun();
    set({ running: false, level: 0, status: 'init' });
  };

  return {
    get: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    open() {
      const refresh = () => void readDevices().then(follow);
      // A closed window is only hidden: the microphone would stay open all day.
      const followWindow = () => {
        isShown = !document.hidden;
        if (isShown) follow();
        else if (startsByItself) stopRun();
        else stop();
      };
      followWindow();
      document.addEventListener('visibilitychange', followWindow);
      navigator.mediaDevices?.addEventListener('devicechange', refresh);
      refresh();
      void followPermission();
      return () => {
        isShown = false;
        document.removeEventListener('visibilitychange', followWindow);
        navigator.mediaDevices?.removeEventListener('devicechange', refresh);
        stopRun();
      };
    },
    select(id: string) {
      const device = state.devices.find(({ deviceId }) => deviceId === id);
      writeMicDevicePref(id, device?.label);
      set({ selection: id });
      follow();
    },
    start() {
      set({ running: true });
      if (state.permission === 'granted') follow();
      else void startRun();
    },
    stop,
  };
};
