import type { TextKey } from '#shared/translationTable.ts';

const BLOCKED = 'whisper.micPermissionDenied';
const MISSING = 'whisper.micNotFound';
const IN_USE = 'whisper.micInUse';
const UNFIT = 'whisper.micConstraintsUnsupported';

/** The microphone opened, and brings no sound. */
export class SilentMicrophoneError extends Error {
  readonly advice: TextKey;

  constructor(advice: TextKey) {
    super(advice);
    this.advice = advice;
  }
}

/** What the user can do about it, by the platform's names for what went wrong. */
const ADVICE: Record<string, TextKey> = {
  NotAllowedError: BLOCKED,
  SecurityError: BLOCKED,
  NotFoundError: MISSING,
  DevicesNotFoundError: MISSING,
  NotReadableError: IN_USE,
  TrackStartError: IN_USE,
  OverconstrainedError: UNFIT,
  ConstraintNotSatisfiedError: UNFIT,
};

/** The key of a text, or nothing when the error's own message has to do. */
export const micAdvice = (error: unknown): TextKey | undefined => ADVICE[(error as Error).name];
