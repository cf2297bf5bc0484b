/** The calls that bring a library from a file. Unlike the other snippet calls they pass failures on. */
import { apiClient } from '#renderer/foundation/apiClient.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { IMPORT_REQUEST_TIMEOUT_MS } from '#renderer/foundation/requestPolicy.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';

export interface ImportItem {
  prefix?: string | null;
  key?: string;
  name: string;
  value: string;
  /** The trigger as the file has it, when some of its signs had to go. */
  written?: string;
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

const call = async <Answer>(path: string, body: object): Promise<Answer> => {
  const { data } = await apiClient.post<{ data?: Answer }>(`/secured/resources-import/${path}`, body, {
    timeout: IMPORT_REQUEST_TIMEOUT_MS,
  });
  return data.data ?? (data as Answer);
};

export const previewSnippetImport = (content: string) => call<ImportPreview>('preview', { content });
export const aiPreviewSnippetImport = (content: string) => call<ImportPreview>('ai-preview', { content });

export const commitSnippetImport = async (
  content: string,
  pairs?: readonly ImportPair[],
  selectedKeys?: readonly string[],
): Promise<ImportCommitResult> => {
  const result = await call<ImportCommitResult>('commit', {
    content,
    ...(pairs?.length && { pairs }),
    ...(selectedKeys?.length && { selectedKeys }),
  });
  // Whoever has imported snippets tries one at once.
  void resourceSyncService.requestSync(authService.getUserId(), { delayMs: 0 }).catch(() => undefined);
  return result;
};
