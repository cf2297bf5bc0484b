/** Draws the microphone's spectrum. It remembers the last frames, so that the bars move instead of flickering. */

export interface VizColours {
  primary: string;
  secondary: string;
  accent: string;
  center: string;
  centerFade: string;
}

const SILENT_MEAN = 6;
const SILENT_TOP = 22;
const FIRST_PEAK = 32;
const LEAST_PEAK = 16;
const LOUDNESS_FLOOR = 40;
/** Above and below the bars, in px. */
const MARGIN = 8;
const SPOKES = 48;
const SPOKE_OFFSETS = [-0.075, -0.045, -0.015, 0.015, 0.045];

const average = (values: ArrayLike<number>) => {
  let sum = 0;
  for (let index = 0; index < values.length; index += 1) sum += values[index]!;
  return sum / values.length;
};
const share = (value: number, peak: number, power: number) =>
  Math.min(1, (Math.max(0, value) / Math.max(peak, LOUDNESS_FLOOR)) ** power);

type Canvas = Pick<
  CanvasRenderingContext2D,
  | 'fillStyle'
  | 'createLinearGradient'
  | 'createRadialGradient'
  | 'beginPath'
  | 'roundRect'
  | 'arc'
  | 'fill'
  | 'save'
  | 'restore'
  | 'translate'
  | 'rotate'
>;

export const createWaveform = () => {
  let peak = FIRST_PEAK;
  let silentFrames = 0;
  let smoothed = new Float32Array();

  /** Takes the next spectrum; answers whether nothing was to be heard. */
  const follow = (spectrum: Uint8Array): boolean => {
    if (smoothed.length !== spectrum.length) smoothed = new Float32Array(spectrum.length);
    const top = Math.max(...spectrum);
    const silent = average(spectrum) < SILENT_MEAN && top < SILENT_TOP;
    silentFrames = silent ? silentFrames + 1 : 0;
    peak = Math.max(0.9 * peak, top);
    if (!(peak >= LEAST_PEAK)) peak = FIRST_PEAK;
    const [step, decay] = silent ? [0.04, 0.92] : [0.16, 1];
    for (let bin = 0; bin < spectrum.length; bin += 1)
      smoothed[bin] = (smoothed[bin]! + (spectrum[bin]! - smoothed[bin]!) * step) * decay;
    return silent;
  };

  const drawBars = (canvas: Canvas, width: number, height: number, colours: VizColours, silent: boolean) => {
    const usable = Math.max(12, height - 2 * MARGIN);
    const barWidth = Math.max(7, (width / smoothed.length) * 5);
    const baseline = height - MARGIN;
    const gradient = canvas.createLinearGradient(0, baseline, 0, MARGIN);
    gradient.addColorStop(0, colours.primary);
    gradient.addColorStop(0.5, colours.secondary);
    gradient.addColorStop(1, colours.accent);
    canvas.fillStyle = gradient;
    for (const [bin, value] of smoothed.entries()) {
      const left = bin * (barWidth + 1);
      if (left > width) break;
      const barHeight = share(value - (silent ? 0.4 : 3), peak, 0.9) * usable;
      if (barHeight < 1.2) continue;
      canvas.beginPath();
      canvas.roundRect(left, baseline - barHeight, barWidth, barHeight, Math.min(4, barHeight / 2));
      canvas.fill();
    }
  };

  const drawCircle = (
    canvas: Canvas,
    width: number,
    height: number,
    colours: VizColours,
    silent: boolean,
  ) => {
    const radius = 0.25 * Math.min(width, height);
    const mean = average(smoothed);
    const valueAt = (part: number) => smoothed[Math.floor((((part % 1) + 1) % 1) * smoothed.length)]!;
    canvas.save();
    canvas.translate(width / 2, height / 2);
    for (let spoke = 0; spoke < SPOKES; spoke += 1) {
      const near = average(SPOKE_OFFSETS.map((offset) => valueAt(spoke / SPOKES + offset)));
      const value = 0.3 * near + 0.7 * mean - (silent ? 0.4 : 0.6);
      const length = Math.max(silent ? 0 : 0.14 * radius, share(value, peak, 0.4) * radius * 3);
      if (length > 1) {
        const gradient = canvas.createLinearGradient(radius, 0, radius + length, 0);
        gradient.addColorStop(0, colours.primary);
        gradient.addColorStop(1, colours.secondary);
        canvas.fillStyle = gradient;
        canvas.beginPath();
        canvas.roundRect(radius, -2, length, 4, Math.min(2, length / 2));
        canvas.fill();
      }
      canvas.rotate((2 * Math.PI) / SPOKES);
    }
    const dot = 6 + 25 * share(mean, peak, 1);
    const glow = canvas.createRadialGradient(0, 0, 0, 0, 0, dot);
    glow.addColorStop(0, colours.center);
    glow.addColorStop(1, colours.centerFade);
    canvas.fillStyle = glow;
    canvas.beginPath();
    canvas.arc(0, 0, dot, 0, 2 * Math.PI);
    canvas.fill();
    canvas.restore();
  };

  return {
    /** Answers for how many frames in a row nothing was to be heard. */
    draw(
      canvas: Canvas,
      spectrum: Uint8Array,
      { width, height }: { width: number; height: number },
      colours: VizColours,
      mode: 'bars' | 'circular',
    ): number {
      const silent = follow(spectrum);
      (mode === 'circular' ? drawCircle : drawBars)(canvas, width, height, colours, silent);
      return silentFrames;
    },
    reset() {
      peak = FIRST_PEAK;
      silentFrames = 0;
    },
  };
};
