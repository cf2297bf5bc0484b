/** From single counts to one row for each day of a period. Days are those of the viewer's calendar. */
export const PLATFORMS = [
  { key: 'windows', column: 'Windows', name: 'Windows', colour: '#38a1f3' },
  { key: 'mac', column: 'macOS', name: 'macOS', colour: '#a78bfa' },
  { key: 'linux-appimage', column: 'AppImage', name: 'Linux · AppImage', colour: '#34d399' },
  { key: 'linux-deb', column: '.deb', name: 'Linux · .deb', colour: '#fbbf24' },
  { key: 'unknown', column: 'Unknown', name: 'Unknown', colour: '#94a3b8' },
] as const;

export const platformColour = (key: string | undefined): string =>
  (PLATFORMS.find((platform) => platform.key === key) ?? PLATFORMS[4]).colour;

type Count = number | string;
export interface DownloadPart {
  value?: string;
  platform?: string;
  clicks?: Count;
}
export interface DownloadMetrics {
  byDay?: { day: string; platform: string; clicks?: Count }[];
  total?: Count;
  lifetime?: Count;
  firstDay?: string | null;
  byPlatform?: DownloadPart[];
  byVersion?: DownloadPart[];
  byLocale?: DownloadPart[];
  bySource?: DownloadPart[];
}

export interface DownloadDay {
  /** The day as "2026-03-12". */
  day: string;
  total: number;
  byPlatform: Record<string, number>;
}

const two = (number: number) => String(number).padStart(2, '0');
const dayKey = (date: Date): string =>
  `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;

const dateOf = (day: string): Date => {
  const [year, month, date] = day.split('-').map(Number);
  return new Date(year!, month! - 1, date);
};

/** "12.03" */
export const dayLabel = (day: string): string => `${day.slice(8, 10)}.${day.slice(5, 7)}`;

export const WEEKDAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'] as const;
/** 0 is Monday. */
export const weekdayOf = (day: string): number => (dateOf(day).getDay() + 6) % 7;

/** The oldest first, today last. */
export const daysOf = (byDay: DownloadMetrics['byDay'], period: number, today: Date): DownloadDay[] => {
  const days = new Map<string, DownloadDay>();
  for (const { day, platform, clicks } of byDay ?? []) {
    const row = days.get(day) ?? { day, total: 0, byPlatform: {} };
    const count = Number(clicks) || 0;
    row.total += count;
    row.byPlatform[platform] = (row.byPlatform[platform] ?? 0) + count;
    days.set(day, row);
  }
  return Array.from({ length: period }, (_, index) => {
    const date = new Date(today.getFullYear(), today.getMonth(), today.getDate() - period + 1 + index);
    const day = dayKey(date);
    return days.get(day) ?? { day, total: 0, byPlatform: {} };
  });
};

/** The earliest of several equal days; nothing when no day has any. */
export const bestDayOf = (days: readonly DownloadDay[]): DownloadDay | null => {
  let best: DownloadDay | null = null;
  for (const day of days) if (day.total > (best?.total ?? 0)) best = day;
  return best;
};

/** What the pointer reads on a day of the pictures. */
export const clicksText = ({ day, total }: DownloadDay): string =>
  `${day} — ${total} click${total === 1 ? '' : 's'}`;
