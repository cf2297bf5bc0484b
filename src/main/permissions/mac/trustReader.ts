/** macOS tells of a change before its own answer has changed: for a moment the answer from before holds. */
import { askMacTrust } from '#main/ports/mac/macTrust.ts';

export const MAC_TRUST_QUIET_MS = 1000;

export const createMacTrustReader = (ask: () => unknown, now = Date.now, quietMs = MAC_TRUST_QUIET_MS) => {
  const state = {
    last: null as boolean | null,
    lastReadAt: 0,
    quietUntil: 0,
    rawReads: 0,
    heldReads: 0,
  };
  return {
    /** Null when it can't be told. */
    read(): boolean | null {
      const at = now();
      if (at < state.quietUntil) {
        state.heldReads += 1;
        return state.last;
      }
      state.rawReads += 1;
      try {
        const answer = ask();
        if (typeof answer !== 'boolean') return null;
        Object.assign(state, { last: answer, lastReadAt: at });
        return answer;
      } catch {
        return null;
      }
    },
    noteNotification(): void {
      state.quietUntil = now() + quietMs;
    },
    state: () => ({ ...state }),
  };
};

const reader = createMacTrustReader(() => askMacTrust());

export const noteMacTrustNotification = reader.noteNotification;
/** Other systems need no such permission. */
export const readMacTrust = (): boolean | null => (process.platform === 'darwin' ? reader.read() : true);
