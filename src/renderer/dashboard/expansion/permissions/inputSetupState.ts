/** What the dialog about the access to the keyboards knows, and what it says about it. */
import type { InputAccessStatus, InputSetupResult } from '#shared/records.ts';
import type { TextKey } from '#shared/translationTable.ts';

const SUPPRESSED_KEY = 'zqLinuxInputModalSuppressed';

const NOT_AUTHORIZED = 127;

export interface InputSetupState {
  ok: boolean;
  /** The setup ended well, or could not ask for the password. */
  ran: boolean;
  declined: boolean;
  failure: 'notAuthorized' | 'script' | null;
  failureCode: number | null;
  /** The setup's command, for a terminal. */
  command: string;
  noAgent: boolean;
  nixos: boolean;
  inputState: string | null;
  /** Whether the access was complete when the dialog opened; null until that is known. */
  initiallyOk: boolean | null;
  manualFallback: boolean;
}

export const newInputSetup: InputSetupState = {
  ok: false,
  ran: false,
  declined: false,
  failure: null,
  failureCode: null,
  command: '',
  noAgent: false,
  nixos: false,
  inputState: null,
  initiallyOk: null,
  manualFallback: false,
};

export const afterStatus = (state: InputSetupState, status: InputAccessStatus): InputSetupState => {
  const known = status.state !== 'unknown';
  const initiallyOk = state.initiallyOk ?? (known ? status.ok : null);
  return {
    ...state,
    command: status.command || state.command,
    noAgent: status.agentLikely === false,
    nixos: status.nixos === true,
    inputState: status.state ?? null,
    initiallyOk,
    // An access that was reached here counts, also while the helper starts anew.
    ok: status.ok || (state.ok && initiallyOk !== true),
  };
};

export const afterSetup = (state: InputSetupState, result: InputSetupResult | undefined): InputSetupState => {
  const next = {
    ...state,
    declined: false,
    failure: null,
    failureCode: null,
    manualFallback: false,
    command: result?.command || state.command,
  };
  if (result?.ok) return { ...next, ran: true };
  if (result?.declined) return { ...next, declined: true };
  const code = result?.code;
  if (code === NOT_AUTHORIZED) return { ...next, failure: 'notAuthorized' };
  if (typeof code === 'number' && code !== 0) return { ...next, failure: 'script', failureCode: code };
  return { ...next, ran: true, manualFallback: true };
};

/** How far the user has come. */
export const phaseOf = ({ declined, failure, ran }: InputSetupState): string =>
  declined ? 'declined' : (failure ?? (ran ? 'ran' : 'initial'));

export const viewOf = (state: InputSetupState): 'granted' | 'allSet' | 'setup' => {
  const { ok, initiallyOk, failure, manualFallback } = state;
  if (!ok) return 'setup';
  if (!initiallyOk) return 'allSet';
  return failure || manualFallback ? 'setup' : 'granted';
};

/** The key of the text that says what to do now. */
export const instructionKey = (state: InputSetupState): TextKey => {
  const { declined, failure, ran, noAgent, inputState } = state;
  const untried = !failure && !ran;
  if (declined) return 'linuxInput.declinedHowToEnable';
  if (inputState === 'uinput_denied' && !noAgent && untried) return 'linuxInput.uinputOnlyNote';
  if (noAgent && untried) return 'linuxInput.noAgentNote';
  if (failure === 'notAuthorized') return 'linuxInput.notAuthorized';
  if (failure === 'script') return 'linuxInput.setupFailedAfterAuth';
  return ran ? 'linuxInput.reloginInstructions' : 'linuxInput.enableInstructions';
};

/** For this session the user has chosen to go on without. */
export const suppressInputSetup = (): void => {
  try {
    sessionStorage.setItem(SUPPRESSED_KEY, '1');
  } catch {
    // Then it is offered once more.
  }
};

export const isInputSetupSuppressed = (): boolean => sessionStorage.getItem(SUPPRESSED_KEY) === '1';
