/** How much larger than usual the desktop wants everything, exactly as the browser draws it. */
import x11 from 'x11';
import type { XDisplay } from './xDisplay.ts';

const USUAL_DPI = 96;
/** The browser takes the size of letters in such steps. */
const STEPS = 64;
/** In the desktop's settings a dot an inch counts so much. */
const DPI_UNIT = 1024;

const HEADER = 8;
const NUMBER = 0;
const TEXT = 1;
const COLOUR_BYTES = 8;
const padded = (length: number) => (length + 3) & ~3;

/** The numbers among the settings that a desktop hands to its applications, by name. */
export const readSettings = (data: Buffer): Map<string, number> => {
  const numbers = new Map<string, number>();
  let at = HEADER + 4;
  for (let left = data.length > at ? data.readUInt32LE(HEADER) : 0; left > 0; left -= 1) {
    const type = data[at];
    const nameLength = data.readUInt16LE(at + 2);
    const name = data.toString('latin1', at + 4, at + 4 + nameLength);
    at += 4 + padded(nameLength) + 4;
    if (type === NUMBER) numbers.set(name, data.readInt32LE(at));
    if (type === NUMBER) at += 4;
    else if (type === TEXT) at += 4 + padded(data.readUInt32LE(at));
    else at += COLOUR_BYTES;
  }
  return numbers;
};

/** `resources`: what older applications read. */
export const scaleOf = (settings: ReadonlyMap<string, number>, resources: string): number => {
  const ofLetters = settings.get('Gdk/UnscaledDPI') ?? settings.get('Xft/DPI');
  const dpi = ofLetters ? ofLetters / DPI_UNIT : Number(/^Xft\.dpi:\s*([\d.]+)/m.exec(resources)?.[1]);
  const letters = Math.round(((dpi || USUAL_DPI) / USUAL_DPI) * STEPS) / STEPS;
  return letters * (settings.get('Gdk/WindowScalingFactor') || 1);
};

export interface ScreenScale {
  read(): Promise<number>;
  /** Whether the scale may be another one after this change of a property. */
  concerns(window: number, atom: number): boolean;
}

export const screenScale = async (display: XDisplay): Promise<ScreenScale> => {
  const { x, root } = display;
  const names = ['_XSETTINGS_S0', '_XSETTINGS_SETTINGS', 'RESOURCE_MANAGER'] as const;
  const atoms = await display.atoms(names);
  let owner = 0;

  return {
    async read() {
      // At login the settings may come later than the program.
      owner = await new Promise<number>((found) =>
        x.GetSelectionOwner(atoms._XSETTINGS_S0, (_, window) => found(window)),
      );
      if (owner) display.listen(owner, x11.eventMask.PropertyChange!);
      const [settings, resources] = await Promise.all([
        owner ? display.property(owner, atoms._XSETTINGS_SETTINGS) : undefined,
        display.property(root, atoms.RESOURCE_MANAGER),
      ]);
      return scaleOf(
        settings ? readSettings(settings.data) : new Map(),
        resources?.data.toString('latin1') ?? '',
      );
    },
    concerns: (window, atom) =>
      (window === root && atom === atoms.RESOURCE_MANAGER) ||
      (window === owner && atom === atoms._XSETTINGS_SETTINGS),
  };
};
