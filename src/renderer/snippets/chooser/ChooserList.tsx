import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import { memo, useEffect, useRef } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { displayTriggerOf } from '#renderer/snippets/displayTriggerOf.ts';
import { previewOf } from '#renderer/snippets/previewOf.ts';
import { TYPE_LOOKS } from '#renderer/snippets/TypeChoice.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import useLoadMoreSentinel from '#renderer/ui/useLoadMoreSentinel.ts';
import type { SnippetType } from '#shared/records.ts';
import type { ChooserRow, SearchState } from './snippetSearch.ts';

interface RowProps {
  id: string;
  row: ChooserRow;
  trigger: string;
  selected: boolean;
}

/** Right-to-left texts keep their order, and their beginning in view. */
const Cell = ({ text, className = '' }: { text: string; className?: string }) => (
  <span dir="auto" className={`clipped ${className}`} title={text}>
    {text}
  </span>
);

const Row = memo(({ id, row, trigger, selected }: RowProps) => {
  const t = useTranslate();
  const { Icon, text } = TYPE_LOOKS[row.type as SnippetType] ?? TYPE_LOOKS.text;
  return (
    <div
      id={id}
      role="option"
      tabIndex={-1}
      aria-selected={selected}
      className={`columns snippet ${selected ? 'selected' : ''}`}
    >
      <span dir="auto" className="clipped" title={trigger}>
        <kbd>{trigger}</kbd>
      </span>
      <Cell text={row.name} className="name" />
      <Cell text={previewOf(row)} className="quiet value" />
      <span className="kind quiet" title={t(text)}>
        <Icon titleAccess={t(text)} />
        <Cell text={row.teamName || '-'} />
      </span>
    </div>
  );
});

interface Props {
  id: string;
  label: string;
  state: SearchState;
  onSelect(index: number): void;
  onChoose(): void;
  onMore(): void;
}

export const ChooserList = ({ id, label, state, onSelect, onChoose, onMore }: Props) => {
  const { text, rows, total, loading, selected } = state;
  const container = useRef<HTMLDivElement>(null);
  const hasMore = rows.length < total;
  const [sentinel, { rootRef }] = useLoadMoreSentinel({
    loading,
    hasNextPage: hasMore,
    onLoadMore: onMore,
    rootMargin: '0px 0px 400px',
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another row is highlighted, or another list has come
  useEffect(() => appUtils.scrollToElement(container), [selected, text, rows[0]]);

  const indexOf = (target: EventTarget) => {
    const row = (target as Element).closest('[role="option"]');
    return row ? [...(container.current?.querySelectorAll('[role="option"]') ?? [])].indexOf(row) : -1;
  };

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the whole window has the keys
    <div
      ref={(element) => {
        container.current = element;
        rootRef(element);
      }}
      id={id}
      role="listbox"
      tabIndex={-1}
      aria-label={label}
      aria-busy={loading}
      className="rows"
      // The field keeps the keyboard.
      onMouseDown={(event) => event.preventDefault()}
      onClick={({ target }) => onSelect(indexOf(target))}
      onDoubleClick={({ target }) => indexOf(target) >= 0 && onChoose()}
    >
      {rows.map((row, index) => (
        <Row
          key={row.id}
          id={`${id}-${index}`}
          row={row}
          trigger={displayTriggerOf(row, rows)}
          selected={index === selected}
        />
      ))}
      {(hasMore || (loading && !rows.length)) && (
        <Box
          ref={sentinel}
          aria-hidden
          className="coming"
          sx={{ display: 'grid', placeItems: 'center', minHeight: 52 }}
        >
          {loading && <CircularProgress size={20} />}
        </Box>
      )}
    </div>
  );
};
