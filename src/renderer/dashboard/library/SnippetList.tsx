import Box from '@mui/material/Box';
import { type KeyboardEvent, useCallback, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { displayTriggerOf } from '#renderer/snippets/displayTriggerOf.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { ROW_HEIGHT, rowStyles, SnippetRow } from './SnippetRow.tsx';

interface Props {
  /** For screen readers. */
  label: string;
  rows: Snippet[];
  /** Of the whole list, loaded or not. */
  total: number;
  /** Another one starts at the top. */
  queryKey: string;
  reach(index: number): void;
  onOpen(snippet: Snippet): void;
  onDelete(snippet: Snippet): void;
  /** Given for the snippets of teams: who may not change one only looks at it. */
  mayChange?(snippet: Snippet): boolean;
}

/** Drawn above and below what is visible, so that a turn of the wheel finds its rows there. */
const SPARE_ROWS = 12;

/** Draws only the rows in view, however many there are. One stop of the Tab key; arrows choose the row. */
export const SnippetList = ({ label, rows, total, queryKey, reach, onOpen, onDelete, mayChange }: Props) => {
  const t = useTranslate();
  const listId = useId();
  const scroller = useRef<HTMLDivElement>(null);
  const [view, setView] = useState({ first: 0, count: 20 });
  const [chosen, setChosen] = useState<{ index: number; id?: Snippet['id'] }>({ index: 0 });
  // Rows move when others come or go: the keyboard stays with its snippet, else with its place.
  const place = chosen.id === undefined ? -1 : rows.findIndex((row) => row?.id === chosen.id);
  const active = Math.max(0, Math.min(place === -1 ? chosen.index : place, total - 1));
  const setActive = (index: number) => setChosen({ index, id: rows[index]?.id });

  // Once the form or the question is closed, the keys mean the row that was clicked.
  const open = useCallback(
    (snippet: Snippet) => {
      setChosen({ index: 0, id: snippet.id });
      onOpen(snippet);
    },
    [onOpen],
  );
  const remove = useCallback(
    (snippet: Snippet) => {
      setChosen({ index: 0, id: snippet.id });
      onDelete(snippet);
    },
    [onDelete],
  );

  const measure = () => {
    const { scrollTop = 0, clientHeight = 0 } = scroller.current ?? {};
    const first = Math.floor(scrollTop / ROW_HEIGHT);
    const count = Math.ceil(clientHeight / ROW_HEIGHT) + 1;
    setView((held) => (held.first === first && held.count === count ? held : { first, count }));
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: for the next query, not for the next render
  useLayoutEffect(() => {
    scroller.current?.scrollTo(0, 0);
    setActive(0);
    measure();
  }, [queryKey]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: follows the element, which stays the same
  useEffect(() => {
    const observer = new ResizeObserver(measure);
    observer.observe(scroller.current!);
    return () => observer.disconnect();
  }, []);

  const from = Math.max(0, view.first - SPARE_ROWS);
  const to = Math.min(total, view.first + view.count + SPARE_ROWS);
  useEffect(() => reach(to - 1));

  const moveTo = (index: number) => {
    const next = Math.max(0, Math.min(total - 1, index));
    setActive(next);
    const element = scroller.current;
    if (!element) return;
    const top = next * ROW_HEIGHT;
    if (top < element.scrollTop) element.scrollTop = top;
    else if (top + ROW_HEIGHT > element.scrollTop + element.clientHeight)
      element.scrollTop = top + ROW_HEIGHT - element.clientHeight;
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const page = Math.max(1, view.count - 2);
    const moves: Record<string, number> = {
      ArrowDown: active + 1,
      ArrowUp: active - 1,
      PageDown: active + page,
      PageUp: active - page,
      Home: 0,
      End: total - 1,
    };
    const target = Object.hasOwn(moves, event.key) ? moves[event.key] : undefined;
    const snippet = rows[active];
    if (target !== undefined) moveTo(target);
    else if (event.key === 'Enter' && snippet) onOpen(snippet);
    else if (event.key === 'Delete' && snippet && (mayChange?.(snippet) ?? true)) onDelete(snippet);
    else return;
    event.preventDefault();
  };

  const ofTeams = mayChange !== undefined;
  const headings = [
    ...(['columnKey', 'columnName'] as const),
    ...(ofTeams ? (['columnTeam'] as const) : []),
    ...(['columnValue', 'columnType', 'columnActions'] as const),
  ];
  return (
    <Box
      role="grid"
      tabIndex={0}
      aria-label={label}
      aria-rowcount={total + 1}
      aria-activedescendant={`${listId}-${active}`}
      onKeyDown={onKeyDown}
      className={ofTeams ? 'of-teams' : undefined}
      sx={[
        rowStyles,
        {
          display: 'flex',
          flexDirection: 'column',
          flex: '0 1 auto',
          minHeight: 0,
          border: 1,
          borderColor: 'divider',
          borderRadius: 1,
          overflow: 'hidden',
          // The row's own mark shows where one is; the ring would only double it.
          '&:focus-visible': { outline: 'none' },
          // With the same room for a scrollbar as the rows, so that each stands over its column.
          '& .headings': {
            ...{ flex: 'none', height: 32, typography: 'caption', color: 'text.secondary' },
            ...{ overflow: 'hidden', scrollbarGutter: 'stable', scrollbarWidth: 'thin' },
          },
          '& .headings > :last-of-type': { textAlign: 'end' },
        },
      ]}
    >
      <Box role="row" aria-rowindex={1} className="row headings">
        {headings.map((heading) => (
          <Box key={heading} component="span" role="columnheader">
            {t(`manageResources.${heading}`)}
          </Box>
        ))}
      </Box>
      <Box
        ref={scroller}
        role="rowgroup"
        onScroll={measure}
        sx={{ flex: '0 1 auto', overflowY: 'auto', scrollbarGutter: 'stable', scrollbarWidth: 'thin' }}
      >
        <Box
          role="presentation"
          sx={{ position: 'relative', height: total * ROW_HEIGHT - 1, overflow: 'clip' }}
        >
          {Array.from({ length: Math.max(0, to - from) }, (_, offset) => {
            const index = from + offset;
            const snippet = rows[index];
            return (
              <SnippetRow
                key={snippet?.id ?? `row-${index}`}
                id={`${listId}-${index}`}
                index={index}
                snippet={snippet}
                trigger={snippet ? displayTriggerOf(snippet, rows) : ''}
                active={index === active}
                ofTeams={ofTeams}
                mayChange={!snippet || (mayChange?.(snippet) ?? true)}
                onOpen={open}
                onDelete={remove}
              />
            );
          })}
        </Box>
      </Box>
    </Box>
  );
};
