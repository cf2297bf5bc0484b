import { useEffect, useRef, useState } from 'react';
import type { AudioVizMode } from './overlayState.ts';
import { createWaveform, type VizColours } from './waveform.ts';

interface Props {
  analyser: AnalyserNode | null;
  isActive: boolean;
  mode: AudioVizMode;
  /** Called with every frame. */
  onSilentFramesDetected(frames: number): void;
  width?: number;
  height?: number;
}

const getCssVar = (name: string): string =>
  getComputedStyle(document.documentElement).getPropertyValue(name).trim();

const colours = (): VizColours => ({
  primary: getCssVar('--whisper-viz-primary'),
  secondary: getCssVar('--whisper-viz-secondary'),
  accent: getCssVar('--whisper-viz-accent'),
  center: getCssVar('--whisper-viz-center'),
  centerFade: getCssVar('--whisper-viz-center-fade'),
});

export const WhisperWaveform = ({
  analyser,
  isActive,
  mode,
  onSilentFramesDetected,
  width = 250,
  height = 65,
}: Props) => {
  const element = useRef<HTMLCanvasElement>(null);
  const [waveform] = useState(createWaveform);

  useEffect(() => {
    const canvas = element.current?.getContext('2d');
    if (!isActive || !analyser || !canvas) return;
    const palette = colours();
    const spectrum = new Uint8Array(analyser.frequencyBinCount);
    let frame = 0;
    const draw = () => {
      analyser.getByteFrequencyData(spectrum);
      canvas.clearRect(0, 0, width, height);
      onSilentFramesDetected(waveform.draw(canvas, spectrum, { width, height }, palette, mode));
      frame = requestAnimationFrame(draw);
    };
    frame = requestAnimationFrame(draw);
    return () => {
      cancelAnimationFrame(frame);
      canvas.clearRect(0, 0, width, height);
      waveform.reset();
    };
  }, [analyser, isActive, mode, onSilentFramesDetected, width, height, waveform]);

  return <canvas ref={element} width={width} height={height} />;
};
