/** What can be done with a kept result, wherever it is listed. */
import { markResultSavedAsSnippet } from '#renderer/ai/resultHistory.ts';
import { openCreateSnippet } from '#renderer/dashboard/library/snippet-form/snippetModals.ts';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { paragraphOf } from '#renderer/snippets/editor/snippetHtml.ts';
import type { ResultHistoryEntry } from '#shared/records.ts';
import { type FullTextData, FullTranscriptionModalWrapper } from './FullTranscriptionModalWrapper.tsx';
import { useCopyResult } from './useCopyResult.ts';

/** `changed`: a result has become a snippet. */
export const useResultActions = (changed: () => void) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const copy = useCopyResult();

  return {
    copy: ({ outputText }: ResultHistoryEntry) => copy(outputText),

    showFullText({ inputText, outputText }: ResultHistoryEntry, title: string) {
      if (!outputText) return;
      const data: FullTextData = { title, inputText, transcribedText: outputText };
      const component = FullTranscriptionModalWrapper;
      void dispatch(toggleGlobalModal({ opened: true, component, data: { ...data } }));
    },

    saveAsSnippet({ id, outputText, commandName }: ResultHistoryEntry, name = commandName) {
      if (!outputText) return;
      const onCreated = async (snippet: { id: number }) => {
        // The snippet is there in any case; only this list doesn't know of it.
        await markResultSavedAsSnippet(id, snippet.id).catch(() => null);
        changed();
      };
      // Results are kept as plain text, in which "<" is a sign like any other.
      const value = paragraphOf(outputText.trimEnd());
      const prefill = { name: name || t('usage.recentResults.savedResult'), value };
      void dispatch(openCreateSnippet({ prefill, onCreated: (snippet) => void onCreated(snippet) }));
    },
  };
};
