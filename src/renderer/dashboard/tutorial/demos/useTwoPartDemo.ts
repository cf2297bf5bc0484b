import { useMemo, useRef, useState } from 'react';

/** How far one part of the exercise has come. */
export interface DemoPart {
  expanded: boolean;
  /** The bare word was typed, and counted. */
  bare: boolean;
  insertedByApp: boolean;
  text: string | null;
}

/** The first part asks for the bare word, the second one for the word behind its prefix. */
export interface TwoPartDemo {
  part: 1 | 2;
  first: DemoPart;
  second: DemoPart;
}

type Change<Value> = Value | ((before: Value) => Value);

const FRESH: DemoPart = { expanded: false, bare: false, insertedByApp: false, text: null };
const START: TwoPartDemo = { part: 1, first: FRESH, second: FRESH };

const nameOf = ({ part }: TwoPartDemo) => (part === 1 ? 'first' : 'second');

/** Several changes in one event see each other: each starts from `stateRef`, not from what was drawn last. */
export const useTwoPartDemo = () => {
  const [state, setState] = useState(START);
  const stateRef = useRef(START);

  const changes = useMemo(() => {
    const change = (next: (before: TwoPartDemo) => TwoPartDemo) => {
      stateRef.current = next(stateRef.current);
      setState(stateRef.current);
    };
    const setter =
      <Field extends keyof DemoPart>(field: Field, partOf: (state: TwoPartDemo) => 'first' | 'second') =>
      (value: Change<DemoPart[Field]>) =>
        change((before) => {
          const name = partOf(before);
          const part = before[name];
          const next = typeof value === 'function' ? value(part[field]) : value;
          return { ...before, [name]: { ...part, [field]: next } };
        });
    return {
      setDemoExpanded: setter('expanded', nameOf),
      setInsertedByApp: setter('insertedByApp', nameOf),
      setInsertedDemo: setter('text', nameOf),
      setBareWordForgiven: setter('bare', () => 'first'),
      setSymbolStepOpen: (open: boolean) => change((before) => ({ ...before, part: open ? 2 : 1 })),
      retryPart: () => change((before) => ({ ...before, [nameOf(before)]: FRESH })),
      reset: () => change(() => START),
    };
  }, []);

  const current = state[nameOf(state)];
  return {
    stateRef,
    demoExpanded: current.expanded,
    insertedByApp: current.insertedByApp,
    insertedDemo: current.text,
    bareWordForgiven: state.first.bare,
    symbolStepOpen: state.part === 2,
    ...changes,
  };
};
