/** The microphone that dictation listens on. The dashboard stores the choice, the overlay reads it. */
import { authService } from '#renderer/foundation/authService.ts';

const KEY = 'whisper_mic_device';

export const SYSTEM_DEFAULT_MIC = 'system-default';

export interface MicDevicePref {
  id: string;
  /** The device's name when it was chosen: it finds the device again under a new id. */
  label: string;
}

export const BASE_AUDIO_CONSTRAINTS: MediaTrackConstraints = {
  echoCancellation: true,
  noiseSuppression: true,
  autoGainControl: false,
  sampleRate: { ideal: 48_000 },
};

export const readMicDevicePref = (): MicDevicePref | undefined => {
  try {
    const stored = JSON.parse(
      authService.getLocalStorageItem(KEY) ?? 'null',
    ) as Partial<MicDevicePref> | null;
    if (typeof stored?.id !== 'string' || !stored.id) return undefined;
    return { id: stored.id, label: typeof stored.label === 'string' ? stored.label : '' };
  } catch {
    return undefined;
  }
};

export const writeMicDevicePref = (id: string, label = ''): void => {
  try {
    if (id) authService.setLocalStorageItem(KEY, JSON.stringify({ id, label }));
    else authService.removeLocalStorageItem(KEY);
  } catch {
    // A full storage: the choice holds until the window closes.
  }
};

/** "default" is the platform's own entry for it. */
export const isSystemDefaultMic = (id?: string | null): boolean =>
  !id || id === SYSTEM_DEFAULT_MIC || id === 'default';

/** As an ideal only: when the chosen device is gone, another one does. */
export const buildAudioConstraints = (
  preference: Pick<MicDevicePref, 'id'> | undefined,
  base: MediaTrackConstraints = BASE_AUDIO_CONSTRAINTS,
): MediaTrackConstraints =>
  isSystemDefaultMic(preference?.id) ? { ...base } : { ...base, deviceId: { ideal: preference!.id } };

/** The platform may overlook an ideal device and open the default one: while the chosen one is there, it must be it. */
export const openMicrophone = async (audio: MediaTrackConstraints): Promise<MediaStream> => {
  const { ideal } = (audio.deviceId ?? {}) as ConstrainDOMStringParameters;
  if (ideal) {
    try {
      return await navigator.mediaDevices.getUserMedia({ audio: { ...audio, deviceId: { exact: ideal } } });
    } catch (error) {
      if ((error as Error).name !== 'OverconstrainedError') throw error;
    }
  }
  return navigator.mediaDevices.getUserMedia({ audio });
};
