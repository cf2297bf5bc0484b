/** The steps of an import: a file, its preview, the choice of rows, and what came of it. */
import { useState } from 'react';
import { asFailure, HTTP_CODES } from '#renderer/foundation/requestPolicy.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import {
  aiPreviewSnippetImport,
  commitSnippetImport,
  type ImportCommitResult,
  type ImportPreview,
  previewSnippetImport,
} from '#renderer/snippets/snippetImport.ts';
import { importCapOf, isOwnExport } from '#shared/snippet/importFile.ts';
import { joinPreviews, joinResults, partsOf } from './importParts.ts';
import {
  buildDefaultSelection,
  buildImportableKeys,
  extensionOf,
  literalOf,
  topReasonOf,
} from './importRules.ts';
import { readTextFile } from './readTextFile.ts';

export interface ImportSnippetsModalData {
  /** The library behind the dialog is out of date. */
  updateResourcesTable?(): void;
  onImported?(
    outcome: Required<
      Pick<ImportCommitResult, 'imported' | 'skippedExisting' | 'skippedDuplicate' | 'failed'>
    >,
  ): void;
}

const PAYMENT_REQUIRED = 402;
const TOO_LARGE = 413;

/** As much as the head of an own export, which may be larger than other files. */
const HEAD_BYTES = 100;

const statusOf = (error: unknown): number | undefined =>
  asFailure(error).response?.status ?? (error as { status?: number } | undefined)?.status;

export const useImport = () => {
  const { t, locale } = useLocale();
  const data = useShared((state) => state.modalReducer.data) as ImportSnippetsModalData | undefined;
  const [fileName, setFileName] = useState('');
  const [parts, setParts] = useState<string[]>([]);
  const [preview, setPreview] = useState<ImportPreview | null>(null);
  /** Null as long as the user has changed nothing. */
  const [picked, setPicked] = useState<ReadonlySet<string> | null>(null);
  const [result, setResult] = useState<ImportCommitResult | null>(null);
  const [busy, setBusy] = useState<'reading' | 'saving' | null>(null);
  const [error, setError] = useState('');

  const importable = preview ? buildImportableKeys(preview) : [];
  const selection = picked ?? buildDefaultSelection(importable);

  const show = (next: ImportPreview, name: string) => {
    setPreview(next);
    setPicked(null);
    track('import_preview_shown', {
      total: next.total ?? 0,
      format: next.format,
      canImport: Boolean(next.canImport),
      ext: extensionOf(name),
      unconvertible: next.unconvertible ?? 0,
      topReason: topReasonOf(next.unconvertibleReasons ?? {}),
    });
  };

  const choose = async (file: File) => {
    if (busy) return;
    setError('');
    setResult(null);
    setPreview(null);
    let tooLarge = t('importSnippets.fileTooLarge');
    setFileName(file.name);
    setBusy('reading');
    try {
      const head = await file.slice(0, HEAD_BYTES).text();
      // Its owner knows that there are pictures in it.
      if (isOwnExport(head)) tooLarge = t('serverSays.fileTooLarge');
      else if (file.size > importCapOf(head)) return setError(tooLarge);
      const text = await readTextFile(file, locale);
      const next = partsOf(text);
      const isTooLarge = (part: string) => JSON.stringify({ content: part }).length > importCapOf(part);
      if (next.some(isTooLarge)) return setError(tooLarge);
      const previews: ImportPreview[] = [];
      for (const part of next) previews.push(await previewSnippetImport(part));
      setParts(next);
      show(joinPreviews(previews), file.name);
    } catch (failure) {
      setError(statusOf(failure) === TOO_LARGE ? tooLarge : t('importSnippets.previewFailed'));
    } finally {
      setBusy(null);
    }
  };

  const readWithAi = async () => {
    setError('');
    setBusy('reading');
    try {
      const next = await aiPreviewSnippetImport(parts.join(''));
      if (next.canImport) show(next, fileName);
      else setError(t('importSnippets.aiNothingFound'));
    } catch (failure) {
      const reason = statusOf(failure) === PAYMENT_REQUIRED ? 'aiNoCredits' : 'aiFailed';
      setError(t(`importSnippets.${reason}`));
    } finally {
      setBusy(null);
    }
  };

  const commit = async () => {
    if (!preview) return;
    setBusy('saving');
    setError('');
    try {
      const pairs = preview.aiRead
        ? preview.items.map((item) => ({ trigger: literalOf(item), value: item.value, name: item.name }))
        : undefined;
      const outcomes: ImportCommitResult[] = [];
      for (const part of parts) outcomes.push(await commitSnippetImport(part, pairs, [...selection]));
      const outcome = outcomes.length === 1 ? outcomes[0]! : joinResults(outcomes);
      setResult(outcome);
      const { imported = 0, skipped = 0, skippedExisting = 0, skippedDuplicate = 0, failed = 0 } = outcome;
      track('import_completed', { imported, skipped });
      try {
        data?.updateResourcesTable?.();
        data?.onImported?.({ imported, skippedExisting, skippedDuplicate, failed });
      } catch {
        // The import is done, whatever its opener makes of it.
      }
    } catch (failure) {
      const { response } = asFailure(failure);
      const message = (response?.data as { message?: unknown } | undefined)?.message;
      const isRefused = response?.status === HTTP_CODES.FORBIDDEN && typeof message === 'string' && message;
      setError(isRefused ? message : t('importSnippets.importFailed'));
    } finally {
      setBusy(null);
    }
  };

  const toggle = (key: string) =>
    setPicked(() => {
      const next = new Set(selection);
      if (!next.delete(key)) next.add(key);
      return next;
    });
  const pickAll = (all: boolean) => setPicked(all ? buildDefaultSelection(importable) : new Set());

  return {
    fileName,
    preview,
    importable,
    selection,
    result,
    busy,
    error,
    choose,
    readWithAi,
    commit,
    toggle,
    pickAll,
  };
};
