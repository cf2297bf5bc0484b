import { type NativeImage, nativeImage } from 'electron';
import { logger } from '#main/log.ts';
import { assetFile } from '#main/shell/programFolder.ts';

const log = logger('tray');

/** Grey, and half as solid. The order of the colours doesn't matter. */
export const greyedOut = (pixels: Buffer): Buffer => {
  const grey = Buffer.from(pixels);
  for (let at = 0; at + 3 < grey.length; at += 4) {
    const mean = Math.round((grey[at]! + grey[at + 1]! + grey[at + 2]!) / 3);
    grey.fill(mean, at, at + 3);
    grey[at + 3] = Math.round(grey[at + 3]! * 0.5);
  }
  return grey;
};

const SOURCES =
  process.platform === 'linux'
    ? [{ file: '32x32.png', scaleFactor: 1 }]
    : [
        { file: '16x16.png', scaleFactor: 1 },
        { file: '32x32.png', scaleFactor: 2 },
      ];

const draw = (): NativeImage | null => {
  const icon = nativeImage.createEmpty();
  for (const { file, scaleFactor } of SOURCES) {
    const source = nativeImage.createFromPath(assetFile('icons', file));
    if (source.isEmpty()) continue;
    icon.addRepresentation({ scaleFactor, ...source.getSize(), buffer: greyedOut(source.toBitmap()) });
  }
  return icon.isEmpty() ? null : icon;
};

let drawn: NativeImage | null | undefined;

/** The program's icon while expansion is off; null when it can't be had. */
export const offIcon = (): NativeImage | null => {
  if (drawn !== undefined) return drawn;
  try {
    drawn = draw();
  } catch (error) {
    log.warn('OFF icon unavailable:', error);
    drawn = null;
  }
  return drawn;
};
