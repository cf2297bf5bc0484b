/** The calls that bring a library from a file. Unlike the other snippet calls they pass failures on. */
import { apiClient } from '#renderer/foundation/apiClient.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { IMPORT_REQUEST_TIMEOUT_MS } from '#renderer/foundation/requestPolicy.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { tDirect } from '#renderer/foundation/translation.tsx';
import type { TextIn } from '#shared/translationTable.ts';

export interface ImportItem {
  prefix?: string | null;
  key?: string;
  name: string;
  value: string;
  /** The trigger as the file has it, when some of its signs had to go. */
  written?: string;
  /** The library has this very snippet. */
  exists?: boolean;
}

export interface ImportPreview {
  total: number;
  format: string;
  canImport: boolean;
  items: ImportItem[];
  /** Triggers that the user's library already holds. */
  collisionsExisting: string[];
  /** Triggers of untouched starter snippets, which make way. */
  replacesSamples: string[];
  unconvertible: number;
  unconvertibleReasons: Record<string, number>;
  unconvertibleRows: { label: string; reason: string }[];
  aiRead: boolean;
}

export interface ImportCommitResult {
  imported?: number;
  skipped?: number;
  skippedExisting?: number;
  skippedDuplicate?: number;
  failed?: number;
  /** The first of them by trigger. */
  failedTriggers?: string[];
}

/** What the file can't say a second time: the reading of an AI. */
export interface ImportPair {
  trigger: string;
  value: string;
  name: string;
}

/** The service writes placeholders into the snippets, and the editor shows what they are called there. */
const PLACEHOLDERS: Record<string, [text: TextIn<'manageResources'>, sign?: string]> = {
  'clipboard-contents': ['clipboardContents'],
  'date-time': ['dateTimeAmPm'],
  'time-date-24h': ['dateTime24h'],
  'am-pm': ['amPm'],
  'full-name': ['yourName'],
  email: ['yourEmail'],
  today: ['todaysDate'],
  tomorrow: ['tomorrowDate'],
  'date-plus-7': ['inDays7'],
  'date-plus-30': ['inDays30'],
  'tab-key-block': ['tabKey', '→ '],
  'enter-key-block': ['enterKey', '⏎ '],
};
const placeholderNames = () =>
  Object.fromEntries(
    Object.entries(PLACEHOLDERS).map(([kind, [text, sign = '']]) => [
      kind,
      sign + tDirect(`manageResources.${text}`),
    ]),
  );

const call = async <Answer>(path: string, body: object): Promise<Answer> => {
  const { data } = await apiClient.post<{ data?: Answer }>(`/secured/resources-import/${path}`, body, {
    timeout: IMPORT_REQUEST_TIMEOUT_MS,
  });
  return data.data ?? (data as Answer);
};

export const previewSnippetImport = (content: string) =>
  call<ImportPreview>('preview', { content, placeholderNames: placeholderNames() });
export const aiPreviewSnippetImport = (content: string) => call<ImportPreview>('ai-preview', { content });

export const commitSnippetImport = async (
  content: string,
  pairs?: readonly ImportPair[],
  selectedKeys?: readonly string[],
): Promise<ImportCommitResult> => {
  const result = await call<ImportCommitResult>('commit', {
    content,
    placeholderNames: placeholderNames(),
    ...(pairs?.length && { pairs }),
    ...(selectedKeys?.length && { selectedKeys }),
  });
  // Whoever has imported snippets tries one at once.
  void resourceSyncService.requestSync(authService.getUserId(), { delayMs: 0 }).catch(() => undefined);
  return result;
};
