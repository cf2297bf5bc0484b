/** The platform's side of recording, apart, so that tests can bring their own. */

import { openMicrophone } from '../../speech/micDevice.ts';
// Built into a file of its own: the pages' content policy takes scripts from nowhere else.
import processorUrl from './audioCaptureProcessor.ts?worker&url';
import { CAPTURE_PROCESSOR } from './captureMessages.ts';

const RATE = { sampleRate: 48_000 };

export interface Media {
  createContext(): AudioContext;
  /** Loads the processor onto the audio thread. */
  createCaptureNode(context: AudioContext): Promise<AudioWorkletNode>;
  /** Looks for the devices without opening one: the first microphone then opens in a third of the time. */
  findDevices(): Promise<unknown>;
  openMicrophone(audio: MediaTrackConstraints): Promise<MediaStream>;
  /** Tells when a device was plugged in or pulled out. */
  onDevicesChanged(listener: () => void): void;
}

export const platformMedia: Media = {
  createContext() {
    try {
      return new AudioContext({ ...RATE, latencyHint: 'interactive' });
    } catch {
      return new AudioContext(RATE);
    }
  },
  async createCaptureNode(context) {
    await context.audioWorklet.addModule(processorUrl);
    return new AudioWorkletNode(context, CAPTURE_PROCESSOR);
  },
  findDevices: () => navigator.mediaDevices.enumerateDevices(),
  openMicrophone,
  // Without a secure page there are no devices to hear of.
  onDevicesChanged: (listener) => navigator.mediaDevices?.addEventListener('devicechange', listener),
};
