import { readFileSync } from 'node:fs';
import type { NativeImage } from 'electron';

const SIZE_AT = 16;

/** PNG pictures, the only ones that the program handles. */
const imageOf = (png: Buffer) =>
  ({
    isEmpty: () => png.length === 0,
    toPNG: () => png,
    toDataURL: () => `data:image/png;base64,${png.toString('base64')}`,
    getSize: () =>
      png.length === 0
        ? { width: 0, height: 0 }
        : { width: png.readUInt32BE(SIZE_AT), height: png.readUInt32BE(SIZE_AT + 4) },
  }) satisfies Partial<Record<keyof NativeImage, unknown>>;

export const nativeImage = {
  createEmpty: () => imageOf(Buffer.alloc(0)),
  createFromBuffer: imageOf,
  createFromDataURL: (url: string) => imageOf(Buffer.from(url.slice(url.indexOf(',') + 1), 'base64')),
  createFromPath(path: string) {
    try {
      return imageOf(readFileSync(path));
    } catch {
      return imageOf(Buffer.alloc(0));
    }
  },
} satisfies Partial<Record<keyof typeof Electron.nativeImage, unknown>>;
