/** Asks which of the snippets that share a trigger is meant. */
import { useEffect, useRef } from 'react';
import { ask, listen, tell } from '#renderer/foundation/bridge.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { handOver, type Origin } from '#renderer/snippets/chooser/handOver.ts';
import { SnippetChooser } from '#renderer/snippets/chooser/SnippetChooser.tsx';
import { type ChooserRow, createSnippetSearch } from '#renderer/snippets/chooser/snippetSearch.ts';
import type { NoticePayload } from '#shared/messages.ts';
import { normalizeExpansionPunctuation } from '#shared/snippet/expansionPunctuation.ts';
import { triggerLiteralOf } from '#shared/snippet/triggerRules.ts';

let candidates: ChooserRow[] = [];
let origin: Origin = {};
let lastSession = 0;

const matches = (row: ChooserRow, text: string) =>
  [row.name, row.key, triggerLiteralOf(row), row.value].some((part) => part?.includes(text));

const search = createSnippetSearch({
  local: async (text) => candidates.filter((row) => matches(row, text)),
});

const show = (rows: ChooserRow[]) => {
  candidates = rows;
  search.reset();
  search.search('');
};

/** The main process sends each request twice, in case that the first one is lost. */
const take = (request: NoticePayload<'PickerWindowRequest'>): boolean => {
  if (request.__session <= lastSession) return false;
  lastSession = request.__session ?? lastSession;
  const { resources, oldClipboard, captureSeq, offline, expansionPunctuation } = request;
  origin = {
    fromMultipleResourcesWindow: true,
    quickAccess: false,
    oldClipboard,
    captureSeq: typeof captureSeq === 'number' ? captureSeq : undefined,
    offline: offline === true,
    expansionPunctuation: normalizeExpansionPunctuation(expansionPunctuation) ?? undefined,
  };
  // On a busy computer the window is there before its rows, and empty until then.
  const typed = candidates.length === 0 ? search.state().text : '';
  show(resources as ChooserRow[]);
  if (typed) search.search(typed);
  return true;
};

const close = () => tell('hidePickerWindow');

const choose = (row: ChooserRow) => {
  void ask('selectPickerResource', row);
  void handOver(row, { origin, source: 'multiple_resources_window', close });
};

const PickerWindow = () => {
  const t = useTranslate();
  const field = useRef<HTMLInputElement>(null);

  useEffect(() => {
    const focus = () => field.current?.focus();
    const endings = [
      listen('PickerWindowRequest', (request) => {
        if (!take(request)) return;
        focus();
        // Once the rows stand in the page; a hidden one has no frames to wait for.
        setTimeout(() => tell('confirmPickerRendered'), 0);
      }),
      listen('pickerWindowReset', () => show([])),
      listen('QuickAccessSignals', (signal) => signal === 'focus' && focus()),
    ];
    return () => {
      for (const end of endings) end();
    };
  }, []);

  return (
    <SnippetChooser
      id="multiple-resources-window-container"
      className="QuickAccessWindowContainer"
      search={search}
      field={field}
      label={t('common.search')}
      emptyText={t('common.noResourcesAvailable')}
      onChoose={choose}
      onGone={({ id }) => {
        candidates = candidates.filter((row) => row.id !== id);
      }}
      onClose={close}
    />
  );
};

export default PickerWindow;
