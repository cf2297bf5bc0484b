/** The keyboard of an X server: every key that goes through it, whichever window has the focus. */
import x11, { type InputExtension, type TestExtension, type XClient } from 'x11';
import type { KeyMap } from '../chords.ts';
import { FIRST_KEYCODE, KEYCODES, keyMapOf } from '../keyMap.ts';

const MAP_SETTLES_MS = 50;

const answerOf = <T>(ask: (answer: (error: Error | null, result: T) => void) => void) =>
  new Promise<T>((resolve, reject) => ask((error, result) => (error ? reject(error) : resolve(result))));

const connect = (lost: (error: unknown) => never) =>
  new Promise<{ x: XClient; root: number }>((resolve, reject) => {
    const client = x11.createClient({ bufferRequests: false, shm: false }, (error, display) => {
      if (error) reject(error);
      else resolve({ x: display.client, root: display.screen[0]!.root });
    });
    client.on('error', lost);
    client.on('end', () => lost(new Error('The X server is gone')));
  });

export interface X11Keyboard {
  keyMap(): KeyMap;
  heldKeys(): Promise<number[]>;
  /** Lets keys go as if the user did. */
  release(codes: readonly number[]): void;
  listen(hear: (code: number, down: boolean) => void): void;
}

export const openX11Keyboard = async (lost: (error: unknown) => never): Promise<X11Keyboard> => {
  const { x, root } = await connect(lost);
  const input = await answerOf<InputExtension>((answer) => x.require('xinput', answer));
  if (!input.xi2) throw new Error('The X server does not tell of keys');
  const test = await answerOf<TestExtension>((answer) => x.require('xtest', answer));

  const readMap = async () =>
    keyMapOf(
      await answerOf<number[][]>((answer) => x.GetKeyboardMapping(FIRST_KEYCODE, KEYCODES, answer)),
      await answerOf<number[][]>((answer) => x.GetModifierMapping(answer)),
    );
  let map = await readMap();
  // Several such events come at once, also when only another keyboard is used.
  let settling: NodeJS.Timeout | undefined;
  x.on('event', ({ name }) => {
    if (name !== 'MappingNotify') return;
    clearTimeout(settling);
    settling = setTimeout(async () => {
      map = await readMap().catch(lost);
    }, MAP_SETTLES_MS);
  });

  return {
    keyMap: () => map,
    async heldKeys() {
      const bits = await answerOf<Buffer>((answer) => x.QueryKeymap(answer));
      return Array.from({ length: 256 }, (_, code) => code).filter(
        (code) => bits[code >> 3]! & (1 << (code & 7)),
      );
    },
    release(codes) {
      for (const code of codes) test.FakeInput(test.KeyRelease, code, 0, 0, 0, 0);
    },
    listen(hear) {
      x.on('event', ({ name, detail, deviceId, sourceId }) => {
        // Each key comes twice. The one of the device itself is there at once, also while a program holds keys back.
        if (deviceId !== sourceId) return;
        if (name === 'XIRawKeyPress') hear(detail as number, true);
        if (name === 'XIRawKeyRelease') hear(detail as number, false);
      });
      const { RawKeyPress, RawKeyRelease } = input.EventMask;
      input.XISelectEvents(root, [{ deviceId: input.AllDevices, mask: RawKeyPress | RawKeyRelease }]);
    },
  };
};
