/** Reads the keyboards and mice of the machine, as they come and go. */
import { closeSync, constants, openSync, read, readdirSync, readFileSync, watch } from 'node:fs';
import { join } from 'node:path';
import { classifyInputNodes, type LinuxInputProbe, openResultOf } from '#main/permissions/inputProbe.ts';
import { wordWidth } from '#main/permissions/procInputDevices.ts';
import type { Send } from '../chords.ts';
import { type InputRecord, RECORD_SIZE, readRecord } from './records.ts';

const LOOK_AGAIN_MS = 5000;
/** A new device gets its permissions a moment after it is there. */
const SETTLE_MS = 200;
const RECORDS_AT_ONCE = 64;

export interface DeviceFiles {
  folder: string;
  /** The kernel's list of the devices. */
  list: string;
}

interface Parts {
  files: DeviceFiles;
  send: Send;
  opened(file: number): void;
  hear(record: InputRecord): void;
}

export interface Devices {
  look(): void;
  /** The open files of the devices, without the mice. */
  keyboards(): number[];
}

const textOf = (path: string) => {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return null;
  }
};
const namesIn = (folder: string) => {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
};

export const followDevices = ({ files, send, opened, hear }: Parts): Devices => {
  const open = new Map<string, number>();
  let latest: LinuxInputProbe | null = null;
  let settling: NodeJS.Timeout | undefined;

  const follow = (node: string, file: number) => {
    const bytes = Buffer.alloc(RECORD_SIZE * RECORDS_AT_ONCE);
    const next = () =>
      read(file, bytes, 0, bytes.length, null, (error, length) => {
        if (error || length === 0) {
          open.delete(node);
          closeSync(file);
          look();
          return;
        }
        for (let at = 0; at + RECORD_SIZE <= length; at += RECORD_SIZE) hear(readRecord(bytes, at));
        next();
      });
    next();
  };

  const openNode = (node: string) => {
    if (open.has(node)) return 'ok';
    try {
      const file = openSync(join(files.folder, node), constants.O_RDONLY);
      open.set(node, file);
      opened(file);
      follow(node, file);
      return 'ok';
    } catch (error) {
      return openResultOf(error);
    }
  };

  const report = (before: LinuxInputProbe | null, now: LinuxInputProbe) => {
    const counts = {
      keyboards: now.keyboardsReadable,
      pointers: now.pointersReadable,
      denied: now.keyboardsDenied,
      deniedUnknown: 0,
      devices: open.size,
    };
    const isDenied = counts.keyboards === 0 && counts.denied > 0;
    const wasDenied = before !== null && before.keyboardsReadable === 0 && before.keyboardsDenied > 0;
    if (isDenied) {
      if (!wasDenied) send('evdev-permission-denied', { reason: 'eacces', ...counts });
      return;
    }
    if (!before) return send('evdev-open', counts);
    if (wasDenied) return send('evdev-permission-regained', counts);
    const devicesOf = (probe: LinuxInputProbe) => probe.keyboardsReadable + probe.pointersReadable;
    const added = devicesOf(now) - devicesOf(before);
    const kind = now.keyboardsReadable === before.keyboardsReadable ? 'pointer' : 'keyboard';
    if (added > 0) send('evdev-hotplug', { ...counts, added, kind });
    if (added < 0) send('evdev-removed', { ...counts, kind });
  };

  const look = () => {
    const before = latest;
    latest = classifyInputNodes({
      devices: textOf(files.list),
      names: namesIn(files.folder),
      open: openNode,
      uinput: 'other',
      width: wordWidth(),
    });
    report(before, latest);
  };

  try {
    watch(files.folder, () => {
      clearTimeout(settling);
      settling = setTimeout(look, SETTLE_MS);
    }).on('error', () => {});
  } catch {
    // The folder of the devices isn't there yet.
  }
  setInterval(() => {
    if (!latest?.keyboardsReadable || latest.keyboardsDenied) look();
  }, LOOK_AGAIN_MS);

  return {
    look,
    keyboards: () =>
      (latest?.nodes ?? [])
        .filter(({ kind }) => kind === 'keyboard' || kind === 'both')
        .flatMap(({ node }) => open.get(node) ?? []),
  };
};
