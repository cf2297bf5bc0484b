/** What support gets to read when expansion doesn't work: how the program sees the keyboard, and nothing typed. */
import type { Id, TriggersState } from '#shared/records.ts';

/** Never copied from what the main process tells, however deep it stands. */
export const FORBIDDEN_KEYS: ReadonlySet<string> = new Set([
  ...['literal', 'key', 'keys', 'value', 'values', 'text', 'typed', 'buffer'],
  ...['title', 'windowTitle', 'path', 'filePath'],
  ...['email', 'fullName', 'name', 'deviceId', 'deviceName'],
  ...['token', 'accessToken', 'refreshToken'],
]);

const MAX_DEPTH = 4;
const MAX_LINES = 200;
const NOTE_LENGTH = 1000;

const written = (value: unknown): string => {
  if (value === null || value === undefined) return '—';
  if (typeof value === 'boolean') return value ? 'yes' : 'no';
  if (typeof value === 'number') return Number.isFinite(value) ? String(value) : '—';
  // An object in a list could hold anything.
  if (Array.isArray(value)) return value.map(written).join(', ');
  return typeof value === 'object' ? '{…}' : String(value);
};

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const flattenSafe = (value: unknown, prefix = '', lines: string[] = [], depth = 0): string[] => {
  if (value === null || value === undefined) return lines;
  if (!isRecord(value)) {
    if (lines.length < MAX_LINES) lines.push(`${prefix || 'value'}: ${written(value)}`);
    return lines;
  }
  for (const [key, inner] of Object.entries(value)) {
    if (lines.length >= MAX_LINES) break;
    if (FORBIDDEN_KEYS.has(key)) continue;
    const name = prefix ? `${prefix}.${key}` : key;
    if (isRecord(inner) && depth < MAX_DEPTH) flattenSafe(inner, name, lines, depth + 1);
    else lines.push(`${name}: ${written(inner)}`);
  }
  return lines;
};

interface ReportParts {
  snapshot: unknown;
  user:
    | { id?: Id; hotkey?: string | null; resourcesTutorial?: boolean; triggersState?: TriggersState }
    | undefined;
  statistics: { resources_success?: unknown; resources_error?: unknown } | undefined;
  resourcesCount: unknown;
  locale: string;
  consent: string | null;
  localFlags?: { hotkeyLinuxUnsupported?: unknown; linuxPureWayland?: unknown };
  source?: string;
}

const isSet = (flag: unknown) => flag === true || flag === 'true';
const countOf = (value: unknown) => (typeof value === 'number' ? value : 0);

export const buildDiagnosticsReport = (parts: ReportParts): string[] => {
  const { snapshot, user, statistics, resourcesCount, locale, consent, localFlags = {} } = parts;
  const { activationMode, inlineExpansionStyle, inlinePrefix, starterPack } = user?.triggersState ?? {};
  const facts: [label: string, value: unknown][] = [
    ['source', parts.source ?? 'unknown'],
    ['appLocale', locale],
    ['analyticsConsent', consent],
    ['activationMode', activationMode],
    ['inlineExpansionStyle', inlineExpansionStyle],
    ['inlinePrefix', inlinePrefix],
    ['hotkey', user?.hotkey],
    ['tutorialDone', user && user.resourcesTutorial === true],
    ['snippets', typeof resourcesCount === 'number' ? resourcesCount : null],
    ['expansions.success', countOf(statistics?.resources_success)],
    ['expansions.error', countOf(statistics?.resources_error)],
    ['starterPack', starterPack],
    ['linux.hotkeyUnsupported', isSet(localFlags.hotkeyLinuxUnsupported)],
    ['linux.pureWayland', isSet(localFlags.linuxPureWayland)],
  ];
  const lines = facts.map(([label, value]) => `${label}: ${written(value)}`);
  return isRecord(snapshot) ? flattenSafe(snapshot, 'app', lines) : [...lines, 'app: snapshot unavailable'];
};

/** Tickets are read in pages that know markup. */
const plain = (text: string) => text.replaceAll('<', '‹').replaceAll('>', '›').replaceAll('&', '＆');

export const reportToText = (lines: readonly string[], note = ''): string => {
  const remark = note.trim().slice(0, NOTE_LENGTH);
  return [...(remark ? [remark, ''] : []), ...lines].map(plain).join('\n');
};
