/** Which input devices this user may read, and whether the program may type: found out by opening them. */
import { closeSync, constants, openSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseProcBusInputDevices, type WordWidth, wordWidth } from './procInputDevices.ts';

export type OpenResult = 'ok' | 'eacces' | 'enoent' | 'other';
type NodeKind = 'keyboard' | 'pointer' | 'both' | 'other' | 'unknown';

export interface LinuxInputProbe {
  procReadable: boolean;
  keyboardsReadable: number;
  keyboardsDenied: number;
  keyboardsTotal: number;
  pointersReadable: number;
  pointersDenied: number;
  uinput: OpenResult;
  nodes: { node: string; kind: NodeKind; open: OpenResult }[];
}

interface Nodes {
  /** The kernel's list; null when it could not be read. */
  devices: string | null;
  names: readonly string[];
  open(node: string): OpenResult;
  uinput: OpenResult;
  width: WordWidth;
}

const kindsOf = (devices: string, width: WordWidth) =>
  new Map<string | null, NodeKind>(
    parseProcBusInputDevices(devices, width).map(({ eventNode, isKeyboard, isPointer }) => [
      eventNode,
      isKeyboard ? (isPointer ? 'both' : 'keyboard') : isPointer ? 'pointer' : 'other',
    ]),
  );

export const classifyInputNodes = ({ devices, names, open, uinput, width }: Nodes): LinuxInputProbe => {
  const kinds = devices === null ? null : kindsOf(devices, width);
  const nodes = names
    .filter((name) => /^event\d+$/.test(name))
    .map((node) => {
      const kind = kinds ? (kinds.get(node) ?? 'other') : 'unknown';
      return { node, kind, open: kind === 'other' ? ('other' as const) : open(node) };
    });
  const count = (result: OpenResult, ...wanted: NodeKind[]) =>
    nodes.filter((node) => node.open === result && wanted.includes(node.kind)).length;

  const found = { procReadable: kinds !== null, uinput, nodes };
  if (!kinds) {
    // Any of them may be a keyboard. One that opens shows that the permission is there.
    const keyboardsReadable = count('ok', 'unknown');
    const keyboardsDenied = keyboardsReadable ? 0 : count('eacces', 'unknown');
    return {
      ...found,
      keyboardsReadable,
      keyboardsDenied,
      keyboardsTotal: keyboardsReadable + keyboardsDenied,
      pointersReadable: 0,
      pointersDenied: 0,
    };
  }
  return {
    ...found,
    keyboardsReadable: count('ok', 'keyboard', 'both'),
    keyboardsDenied: count('eacces', 'keyboard', 'both'),
    keyboardsTotal: nodes.filter(({ kind }) => kind === 'keyboard' || kind === 'both').length,
    pointersReadable: count('ok', 'pointer', 'both'),
    pointersDenied: count('eacces', 'pointer', 'both'),
  };
};

const RESULTS: Record<string, OpenResult> = {
  EACCES: 'eacces',
  EPERM: 'eacces',
  ENOENT: 'enoent',
  ENODEV: 'enoent',
  ENXIO: 'enoent',
};

export const openResultOf = (error: unknown): OpenResult =>
  RESULTS[(error as NodeJS.ErrnoException).code ?? ''] ?? 'other';

const tryToOpen = (path: string, flags: number): OpenResult => {
  try {
    closeSync(openSync(path, flags | constants.O_NONBLOCK));
    return 'ok';
  } catch (error) {
    return openResultOf(error);
  }
};

const orElse = <T>(read: () => T, fallback: T): T => {
  try {
    return read();
  } catch {
    return fallback;
  }
};

/** Never throws. */
export const probeLinuxInputAccess = (
  folder = '/dev/input',
  devicesFile = '/proc/bus/input/devices',
  uinputPath = '/dev/uinput',
): LinuxInputProbe =>
  classifyInputNodes({
    devices: orElse(() => readFileSync(devicesFile, 'utf8'), null),
    names: orElse(() => readdirSync(folder), []),
    open: (node) => tryToOpen(join(folder, node), constants.O_RDONLY),
    uinput: tryToOpen(uinputPath, constants.O_WRONLY),
    width: wordWidth(),
  });
