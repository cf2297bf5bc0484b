/** A window that finds a snippet and hands it over: one field, its rows, and a look at the chosen one. */
import Close from '@mui/icons-material/Close';
import Search from '@mui/icons-material/Search';
import SearchOff from '@mui/icons-material/SearchOff';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import InputBase from '@mui/material/InputBase';
import Typography from '@mui/material/Typography';
import { type ReactNode, type RefObject, useId, useRef, useSyncExternalStore } from 'react';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { preloadSnippetView, SnippetView } from '#renderer/snippets/SnippetView.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { useTriggersAsTyped } from '#renderer/ui/useTriggersAsTyped.ts';
import { isInside, useWindowKeys } from '#renderer/ui/useWindowKeys.ts';
import { ChooserList } from './ChooserList.tsx';
import { chooserStyles } from './chooserStyles.ts';
import { savedNow } from './savedNow.ts';
import type { ChooserRow, SnippetSearch } from './snippetSearch.ts';

interface Props {
  /** The id of the window's root, beside its class. */
  id: string;
  className: string;
  search: SnippetSearch;
  /** The field that takes what is typed. */
  field: RefObject<HTMLInputElement | null>;
  label: string;
  emptyText: string;
  /** Stands under the field. */
  warning?: string;
  /** More controls for the header. */
  children?: ReactNode;
  onChoose(row: ChooserRow): void;
  /** For a window that was given its rows. */
  onGone?(row: ChooserRow): void;
  onClose(): void;
}

const KeyHint = ({
  sign,
  text,
  title,
  onClick,
}: Record<'sign' | 'text', string> & { title?: string; onClick?(): void }) => {
  const content = (
    <>
      <kbd aria-hidden>{sign}</kbd> <span>{text}</span>
    </>
  );
  return onClick ? (
    <button type="button" className="key-hint" title={title} aria-label={`${sign} ${text}`} onClick={onClick}>
      {content}
    </button>
  ) : (
    <span className="key-hint" title={title}>
      {content}
    </span>
  );
};

export const SnippetChooser = (props: Props) => {
  const { id, className, search, field, label, emptyText, children } = props;
  const t = useTranslate();
  const asTyped = useTriggersAsTyped();
  const listId = useId();
  const theme = useShared(({ settings }) => settings.activeTheme);
  const state = useSyncExternalStore(search.subscribe, search.state);
  const { text, rows, loading, selected, previewing, isGone } = state;
  const row = rows[selected];

  // Said before the window goes: a page that is gone can't.
  const onChoose = (chosen: ChooserRow) => {
    asTyped.onBlur();
    props.onChoose(chosen);
  };
  const onClose = () => {
    asTyped.onBlur();
    props.onClose();
  };

  const lastChoice = useRef(0);
  const choose = async () => {
    lastChoice.current += 1;
    const choice = lastChoice.current;
    const wasHere = document.hasFocus();
    const listed = await search.chosen();
    const chosen = listed && (await savedNow(listed));
    // The service may have taken its time: pressed again it is still one snippet, and none for whoever has left.
    const hasLeft = wasHere && !document.hasFocus();
    if (!listed || choice !== lastChoice.current || hasLeft) return;
    if (chosen) return onChoose(chosen);
    props.onGone?.(listed);
    search.searchAnew();
  };

  useWindowKeys((event) => {
    const actions = new Map([
      ['ArrowDown', () => search.select(selected + 1)],
      ['ArrowUp', () => search.select(selected - 1)],
      ['ArrowRight', () => search.preview(true)],
      ['ArrowLeft', () => search.preview(false)],
      ['Enter', () => void choose()],
      ['Escape', onClose],
    ]);
    const action = actions.get(event.key);
    // Not before: a page that waits for its turn believes that it has the keyboard.
    if (!action) asTyped.onFocus();
    const isChord = event.ctrlKey || event.metaKey || event.altKey || event.shiftKey;
    // A button that has been gone to keeps its own Enter.
    if (!action || isChord || (event.key === 'Enter' && isInside(event, 'button'))) return;
    event.preventDefault();
    action();
  });

  const clear = () => {
    search.preview(false);
    search.search('');
    field.current?.focus();
  };

  const isEmpty = !rows.length && !loading;
  const warning = isGone ? t('serverSays.snippetGone') : props.warning;
  return (
    <Box id={id} className={`${className} ${theme}`} onBlur={asTyped.onBlur} sx={chooserStyles}>
      <header>
        <InputBase
          className="search"
          inputRef={field}
          autoFocus
          // When the window first comes up: until then the page stays small.
          onFocus={() => void preloadSnippetView()}
          value={text}
          placeholder={label}
          onChange={({ target }) => search.search(target.value)}
          startAdornment={<Search />}
          endAdornment={
            text && (
              <IconButton
                size="small"
                aria-label={t('triggers.clearResourceHistorySearchAria')}
                onClick={clear}
              >
                <Close />
              </IconButton>
            )
          }
          slotProps={{
            input: {
              role: 'combobox',
              dir: 'auto',
              spellCheck: false,
              'aria-label': label,
              'aria-expanded': rows.length > 0,
              'aria-controls': listId,
              'aria-activedescendant': row && `${listId}-${selected}`,
            },
          }}
        />
        <KeyHint sign="↑↓" text={t('quickAccess.navigate')} />
        {!previewing && row && (
          <KeyHint
            sign="→"
            text={t('quickAccess.preview')}
            title={t('quickAccess.rightArrowKey')}
            onClick={() => search.preview(true)}
          />
        )}
        <KeyHint
          sign="⏎"
          text={t('quickAccess.insert')}
          title={t('quickAccess.enterKey')}
          onClick={() => void choose()}
        />
        <KeyHint sign="Esc" text={t('common.close')} title={t('quickAccess.escapeKey')} onClick={onClose} />
        {children}
      </header>
      {warning && (
        <Typography role="status" variant="caption" color="error" sx={{ px: 2, pt: 1 }}>
          {warning}
        </Typography>
      )}
      <main>
        <div className="found">
          {!isEmpty && (
            <div className="columns heads" aria-hidden>
              <span>{t('quickAccess.keyAndName')}</span>
              <span className="value">{t('quickAccess.value')}</span>
              <span>{t('quickAccess.typeAndTeam')}</span>
            </div>
          )}
          {isEmpty && emptyText && <EmptyState role="status" icon={<SearchOff />} title={emptyText} />}
          <ChooserList
            id={listId}
            label={label}
            state={state}
            onSelect={search.select}
            onChoose={() => void choose()}
            onMore={search.more}
          />
        </div>
        {previewing && row && (
          // biome-ignore lint/a11y/noNoninteractiveTabindex: a long text is scrolled by keyboard
          <section className="preview opened" tabIndex={0} aria-label={t('quickAccess.preview')}>
            <Typography variant="h6" component="h2" dir="auto" sx={{ mb: 2 }}>
              {row.name}
            </Typography>
            <SnippetView key={row.type} resource={row} />
          </section>
        )}
      </main>
    </Box>
  );
};
