/** What `SendInput` takes: its records of 64-bit Windows, as far as a key fills them. */

export const KEYEVENTF_EXTENDEDKEY = 1;
export const KEYEVENTF_KEYUP = 2;

export const INPUT_SIZE = 40;
const INPUT = { type: 0, virtualKey: 8, scanCode: 10, flags: 12, mark: 24 };
const INPUT_KEYBOARD = 1;

export interface KeyboardInput {
  virtualKey: number;
  scanCode: number;
  flags: number;
}

/** Whoever hooks the keyboard finds the mark with each of them. */
export const inputRecords = (inputs: readonly KeyboardInput[], mark = 0): Buffer => {
  const records = Buffer.alloc(INPUT_SIZE * inputs.length);
  for (const [index, { virtualKey, scanCode, flags }] of inputs.entries()) {
    const at = index * INPUT_SIZE;
    records.writeUInt32LE(INPUT_KEYBOARD, at + INPUT.type);
    records.writeUInt16LE(virtualKey, at + INPUT.virtualKey);
    records.writeUInt16LE(scanCode & 0xffff, at + INPUT.scanCode);
    records.writeUInt32LE(flags, at + INPUT.flags);
    records.writeUInt32LE(mark, at + INPUT.mark);
  }
  return records;
};
