import type { Part } from '../figures/Breakdown.tsx';
import type { DownloadPart } from './downloadDays.ts';

export const partsOf = (
  parts: readonly DownloadPart[] | undefined,
  colour?: (name: string) => string,
): Part[] =>
  (parts ?? []).map(({ value, platform, clicks }) => {
    const name = value ?? platform ?? '';
    return { name, count: Number(clicks) || 0, ...(colour && { colour: colour(name) }) };
  });
