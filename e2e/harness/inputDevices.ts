/** Keyboards and mice as the kernel shows them, for machines that have none. */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import {
  closeSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readFileSync,
  rmSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { EV_KEY, EV_LED, keyRecords, RECORD_SIZE, readRecord } from '../../src/helper/input/records.ts';
import { removeFolder } from './removeFolder.ts';

const KINDS = {
  keyboard: ['EV=120013', 'KEY=fffffffffffffffe'],
  mouse: ['EV=17', 'KEY=10000 0 0 0 0'],
};

export const spawnInputHelper = (folder: string): ChildProcess =>
  spawn(
    process.execPath,
    ['--import', './desktop/register.ts', join(import.meta.dirname, 'inputHelperHost.ts'), folder],
    { cwd: join(import.meta.dirname, '..', '..'), stdio: 'pipe' },
  );

export interface InputDevices {
  folder: string;
  plug(node: string, kind: keyof typeof KINDS): void;
  unplug(node: string): void;
  /** Linux key codes; a negative one goes up. */
  press(node: string, ...codes: number[]): void;
  /** The desktop switches a light: that of Num Lock is 0, that of Caps Lock 1. */
  light(node: string, light: number, on: boolean): void;
  /** What was typed on the program's own keyboard, as `press` would write it. */
  typed(): number[];
  /** Takes and releases of the devices, as ones and zeros. */
  grabs(): string;
  remove(): void;
}

export const inputDevices = (): InputDevices => {
  const folder = mkdtempSync(join(tmpdir(), 'input-devices-'));
  const plugged = new Map<string, { file: number; entry: string }>();
  for (const name of ['uinput', 'grabs', 'devices']) writeFileSync(join(folder, name), '');
  mkdirSync(join(folder, 'input'));
  const list = () =>
    writeFileSync(join(folder, 'devices'), [...plugged.values()].map(({ entry }) => entry).join('\n'));

  const devices: InputDevices = {
    folder,
    plug(node, kind) {
      const path = join(folder, 'input', node);
      const lines = KINDS[kind].map((line) => `B: ${line}\n`);
      const entry = `N: Name="A ${kind}"\nH: Handlers=${node}\n${lines.join('')}`;
      execFileSync('mkfifo', [path]);
      plugged.set(node, { file: openSync(path, 'r+'), entry });
      list();
    },
    unplug(node) {
      const { file } = plugged.get(node)!;
      plugged.delete(node);
      list();
      rmSync(join(folder, 'input', node));
      // Last: who then opened the pipe anew would wait for a writer.
      closeSync(file);
    },
    press(node, ...codes) {
      const { file } = plugged.get(node)!;
      for (const code of codes) writeSync(file, keyRecords(Math.abs(code), code > 0 ? 1 : 0, Date.now()));
    },
    light(node, light, on) {
      writeSync(plugged.get(node)!.file, keyRecords(light, on ? 1 : 0, Date.now(), EV_LED));
    },
    typed() {
      const bytes = readFileSync(join(folder, 'uinput'));
      return Array.from({ length: bytes.length / RECORD_SIZE }, (_, at) =>
        readRecord(bytes, at * RECORD_SIZE),
      )
        .filter(({ type }) => type === EV_KEY)
        .map(({ code, value }) => (value ? code : -code));
    },
    grabs: () => readFileSync(join(folder, 'grabs'), 'utf8'),
    remove() {
      for (const { file } of plugged.values()) closeSync(file);
      removeFolder(folder);
    },
  };
  return devices;
};
