import { expect, it } from 'vitest';
import { classifyInputNodes, type OpenResult } from './inputProbe.ts';
import { deriveLinuxInputState, type HelperDeviceSummary, type UinputState } from './linuxInputState.ts';
import { OWN_UINPUT_DEVICE_NAME, type WordWidth } from './procInputDevices.ts';

const KEYS = 'fffffffffffffffe';
const device = (node: string, name: string, keys = `7 ${KEYS}`) =>
  `I: Bus=0003\nN: Name="${name}"\nH: Handlers=sysrq kbd ${node} leds \nB: EV=120013\n${keys && `B: KEY=${keys}\n`}`;

const DEVICES = [
  device('event3', 'A "good" keyboard'),
  device('event4', OWN_UINPUT_DEVICE_NAME),
  device('event5', 'Mouse', '10000 0 0 0 0'),
  device('event6', 'Lid', ''),
  device('event7', 'Power', '10000000000000 0'),
].join('\n');

const classify = (
  devices: string | null,
  opens: Record<string, OpenResult> = {},
  width: WordWidth = 64,
  names = ['event3', 'event4', 'event5', 'event6', 'event7', 'event8', 'mice'],
) => {
  const opened: string[] = [];
  const probe = classifyInputNodes({
    devices,
    names,
    uinput: 'eacces',
    width,
    open(node) {
      opened.push(node);
      return opens[node] ?? 'ok';
    },
  });
  return { probe, opened };
};

it('opens keyboards and mice only, and never its own keyboard', () => {
  const { probe, opened } = classify(DEVICES, { event5: 'eacces' });
  expect(opened).toEqual(['event3', 'event5']);
  expect(probe).toMatchObject({
    keyboardsReadable: 1,
    keyboardsTotal: 1,
    pointersDenied: 1,
    procReadable: true,
  });
});

it('reads the words of a 32-bit kernel', () => {
  const words = device('event3', 'Keyboard', '2000000 40000000 1000');
  expect(classify(words, {}, 32).probe.keyboardsTotal).toBe(0);
  expect(classify(device('event3', 'Keyboard', 'ffffffff ffffffff'), {}, 32).probe.keyboardsTotal).toBe(1);
});

it('takes every device for a keyboard when the kernel tells nothing', () => {
  const names = ['event0', 'event1'];
  expect(classify(null, { event0: 'eacces' }, 64, names).probe).toMatchObject({
    keyboardsReadable: 1,
    keyboardsDenied: 0,
  });
  expect(classify(null, { event0: 'eacces', event1: 'eacces' }, 64, names).probe).toMatchObject({
    keyboardsReadable: 0,
    keyboardsDenied: 2,
  });
});

interface Case {
  readable?: number;
  denied?: number;
  uinput?: OpenResult;
  helper?: Partial<HelperDeviceSummary>;
  helperUinput?: UinputState;
  noProbe?: boolean;
}
it.each<[string, Case, boolean]>([
  ['keyboard_partial', { readable: 1, denied: 1 }, true],
  ['keyboard_denied', { denied: 2 }, true],
  ['no_keyboard', {}, false],
  ['uinput_denied', { readable: 1, uinput: 'eacces' }, true],
  ['ok', { readable: 1, uinput: 'eacces', helperUinput: 'ok' }, false],
  ['ok', { helper: { keyboards: 2, pointers: 1 } }, false],
  ['unknown', { noProbe: true }, false],
  ['unknown', { noProbe: true, helper: { keyboards: 1 } }, false],
  ['keyboard_denied', { noProbe: true, helper: { keyboards: 0, pointers: 0, deniedUnknown: 3 } }, true],
])('%s: %j', (state, given, needed) => {
  const { readable = 0, denied = 0, uinput = 'ok', helper, helperUinput = 'unknown', noProbe } = given;
  const { probe } = classify(DEVICES);
  const seen = { ...probe, keyboardsReadable: readable, keyboardsDenied: denied, uinput };
  const derived = deriveLinuxInputState({
    wanted: true,
    probe: noProbe ? null : seen,
    helper: helper ? { at: 0, ...helper } : null,
    helperUinput,
  });
  expect(derived).toMatchObject({ state, needed, ok: state === 'ok' });
  expect(deriveLinuxInputState({ wanted: false, probe, helper: null, helperUinput }).state).toBe('x11');
});
