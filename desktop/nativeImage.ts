import { readFileSync } from 'node:fs';
import type { AddRepresentationOptions, NativeImage as ElectronNativeImage } from 'electron';
import { decodePng, encodePng, type Pixels } from './png.ts';

const EMPTY: Pixels = { width: 0, height: 0, rgba: Buffer.alloc(0) };

/** Electron's bitmaps have blue first. The same step leads there and back. */
const swapRedAndBlue = (pixels: Buffer) => {
  const swapped = Buffer.from(pixels);
  for (let at = 0; at < swapped.length; at += 4) {
    swapped[at] = pixels[at + 2]!;
    swapped[at + 2] = pixels[at]!;
  }
  return swapped;
};

const isPng = (data: Buffer) => data.length > 8 && data.toString('latin1', 1, 4) === 'PNG';

/** A picture is read only when somebody wants its pixels. */
export class NativeImage {
  #png: Buffer | undefined;
  #pixels: Pixels | undefined;

  constructor(source: { png?: Buffer; pixels?: Pixels } = {}) {
    this.#png = source.png;
    this.#pixels = source.pixels;
  }

  pixels(): Pixels {
    this.#pixels ??= this.#png ? decodePng(this.#png) : EMPTY;
    return this.#pixels;
  }

  isEmpty = () => !this.#png && !this.#pixels;
  getSize() {
    if (!this.#pixels && this.#png) {
      return { width: this.#png.readUInt32BE(16), height: this.#png.readUInt32BE(20) };
    }
    const { width, height } = this.pixels();
    return { width, height };
  }
  toPNG(): Buffer {
    this.#png ??= this.isEmpty() ? Buffer.alloc(0) : encodePng(this.pixels());
    return this.#png;
  }
  toDataURL = () => `data:image/png;base64,${this.toPNG().toString('base64')}`;
  toBitmap = () => swapRedAndBlue(this.pixels().rgba);

  /** This desktop takes one size: the first. */
  addRepresentation({ width = 0, height = 0, buffer }: AddRepresentationOptions): void {
    if (!this.isEmpty() || !buffer) return;
    if (isPng(buffer)) this.#png = buffer;
    else this.#pixels = { width, height, rgba: swapRedAndBlue(buffer) };
  }
}

const fromBuffer = (data: Buffer, { width = 0, height = 0 } = {}) => {
  if (isPng(data)) return new NativeImage({ png: data });
  if (width * height * 4 !== data.length || data.length === 0) return new NativeImage();
  return new NativeImage({ pixels: { width, height, rgba: swapRedAndBlue(data) } });
};

const fromPath = (path: string) => {
  try {
    return fromBuffer(readFileSync(path));
  } catch {
    return new NativeImage();
  }
};

export const nativeImage = {
  createEmpty: () => new NativeImage(),
  createFromBuffer: fromBuffer,
  createFromBitmap: fromBuffer,
  createFromDataURL: (url: string) => fromBuffer(Buffer.from(url.slice(url.indexOf(',') + 1), 'base64')),
  createFromPath: fromPath,
} satisfies Partial<Record<keyof typeof Electron.nativeImage, unknown>>;

export const imageFrom = (image: string | NativeImage | ElectronNativeImage): NativeImage =>
  typeof image === 'string' ? fromPath(image) : (image as unknown as NativeImage);
