import { type MicDevicePref, SYSTEM_DEFAULT_MIC } from '#renderer/speech/micDevice.ts';

type Device = Pick<MediaDeviceInfo, 'kind' | 'deviceId' | 'groupId' | 'label'>;

export interface InputDevices<Found extends Device = Device> {
  inputs: Found[];
  /** What the system listens on when nothing else is chosen; empty when it can't be told. */
  systemDefaultName: string;
}

export const inputDevicesOf = <Found extends Device>(all: readonly Found[]): InputDevices<Found> => {
  const microphones = all.filter(({ kind }) => kind === 'audioinput');
  const inputs = microphones.filter(({ deviceId }) => deviceId !== 'default');
  // The platform lists it a second time, under this id.
  const platformDefault = microphones.find(({ deviceId }) => deviceId === 'default');
  const same = inputs.find(
    ({ groupId, deviceId }) => groupId === platformDefault?.groupId && deviceId !== 'communications',
  );
  const named = /^[^-]+ - (.+)$/.exec(platformDefault?.label ?? '')?.[1];
  return { inputs, systemDefaultName: same?.label || named || '' };
};

/** The device that the user has chosen; under a new id it is known by its name. */
export const chosenDevice = (inputs: readonly Device[], stored: MicDevicePref | undefined): string => {
  const byId = inputs.find(({ deviceId }) => deviceId === stored?.id);
  const byName = inputs.find(({ label }) => stored?.label && label === stored.label);
  return (byId ?? byName)?.deviceId ?? (inputs.length > 0 ? SYSTEM_DEFAULT_MIC : '');
};
