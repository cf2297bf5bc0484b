/** Shows the snippets that have to do with the word before the cursor. */
import { useEffect, useRef, useSyncExternalStore } from 'react';
import { listen, tell } from '#renderer/foundation/bridge.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { handOver } from '#renderer/snippets/chooser/handOver.ts';
import { SnippetChooser } from '#renderer/snippets/chooser/SnippetChooser.tsx';
import { searchHere, servicePage } from '#renderer/snippets/chooser/serviceList.ts';
import { type ChooserRow, createSnippetSearch } from '#renderer/snippets/chooser/snippetSearch.ts';

const LONG_TEXT = 100;

const search = createSnippetSearch({
  local: searchHere,
  page: async (text, page) => (text ? servicePage(text, page) : { rows: [], total: 0 }),
});

const close = () => tell('toggleResourcePreview', { state: false });

const choose = (row: ChooserRow) =>
  void handOver(row, { origin: { previewWindowAccess: true }, source: 'preview_window', close });

const PreviewWindow = () => {
  const t = useTranslate();
  const field = useRef<HTMLInputElement>(null);
  const { text } = useSyncExternalStore(search.subscribe, search.state);

  useEffect(() => {
    const endings = [
      listen('previewWindowReset', search.reset),
      listen('PreviewRequest', ({ resourceKeyIdentifier }) => {
        search.reset();
        search.search(resourceKeyIdentifier);
        field.current?.focus();
      }),
    ];
    return () => {
      for (const end of endings) end();
    };
  }, []);

  return (
    <SnippetChooser
      id="preview-resources-container"
      className="PreviewResourcesContainer"
      search={search}
      field={field}
      label={t('tutorialModal.previewResources.startTypingLabel')}
      emptyText={text && t('tutorialModal.previewResources.noSnippetsAvailableSearch')}
      warning={text.length >= LONG_TEXT ? t('tutorialModal.previewResources.inputExceededMaxChars') : ''}
      onChoose={choose}
      onClose={close}
    />
  );
};

export default PreviewWindow;
