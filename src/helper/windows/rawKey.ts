/** One event of a keyboard, as Windows hands it on before anybody has made anything of it. */
import { ALT, CONTROL, SHIFT, SUPER } from '#shared/accelerator.ts';

const RECORD = { scanCode: 0, flags: 2, virtualKey: 6 };
const UP = 1;
const EXTENDED = 2;

export const VK = { leftControl: 0xa2, rightControl: 0xa3, leftWindows: 0x5b, rightWindows: 0x5c };
export const MODIFIERS = new Map([
  [0xa0, SHIFT],
  [0xa1, SHIFT],
  [0xa2, CONTROL],
  [0xa3, CONTROL],
  [0xa4, ALT],
  [0xa5, ALT],
  [0x5b, SUPER],
  [0x5c, SUPER],
]);
/** No key has it. Pressed while the Windows key is down, it keeps the start menu closed. */
export const UNASSIGNED = 0xe8;
/** Part of a longer sequence, and no key of its own. */
const PART_OF_KEY = 0xff;

const RIGHT_SHIFT = 0x36;
const SIDES: Record<number, (record: { extended: boolean; scanCode: number }) => number> = {
  16: ({ scanCode }) => (scanCode === RIGHT_SHIFT ? 0xa1 : 0xa0),
  17: ({ extended }) => (extended ? VK.rightControl : VK.leftControl),
  18: ({ extended }) => (extended ? 0xa5 : 0xa4),
};

/** The key by the number that tells the left modifiers from the right ones. */
export const keyOf = (record: Buffer): { key: number; down: boolean } | null => {
  const virtualKey = record.readUInt16LE(RECORD.virtualKey);
  if (virtualKey === PART_OF_KEY || virtualKey === UNASSIGNED) return null;
  const flags = record.readUInt16LE(RECORD.flags);
  const scanCode = record.readUInt16LE(RECORD.scanCode);
  const key = SIDES[virtualKey]?.({ extended: (flags & EXTENDED) !== 0, scanCode }) ?? virtualKey;
  return { key, down: (flags & UP) === 0 };
};
