/** Tells whether the program's own keys reach the system, by their echoes in the keyboard hook. */
export interface InjectionProbe {
  arm(keysToSend: number): void;
  noteSelfEcho(): void;
  verdict(): 'landed' | 'blocked' | 'unknown';
  reset(): void;
  snapshot(): { armed: boolean; expected: number; seen: number; echoObservable: boolean };
}

export const createInjectionProbe = (echoObservable: () => boolean): InjectionProbe => {
  let armed = false;
  let expected = 0;
  let seen = 0;
  const set = (next: boolean, count: number) => {
    armed = next;
    expected = count;
    seen = 0;
  };
  return {
    arm: (keys) => set(true, Number.isFinite(keys) && keys > 0 ? Math.floor(keys) : 0),
    noteSelfEcho() {
      if (armed) seen += 1;
    },
    verdict() {
      if (!echoObservable() || !armed || expected === 0) return 'unknown';
      return seen > 0 ? 'landed' : 'blocked';
    },
    reset: () => set(false, 0),
    snapshot: () => ({ armed, expected, seen, echoObservable: echoObservable() }),
  };
};
