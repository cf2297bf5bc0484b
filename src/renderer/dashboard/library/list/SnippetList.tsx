import Box from '@mui/material/Box';
import {
  type KeyboardEvent,
  type Ref,
  useCallback,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { displayTriggerOf } from '#renderer/snippets/displayTriggerOf.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { visuallyHidden } from '#renderer/ui/visuallyHidden.ts';
import { STAYS } from './LibraryToolbar.tsx';
import { ROW_HEIGHT, rowStyles, SnippetRow } from './SnippetRow.tsx';

interface Props {
  /** The list's name for screen readers. */
  label: string;
  rows: Snippet[];
  /** How many rows the whole list has, loaded or not. */
  total: number;
  /** Names the query: another one starts at the top. */
  queryKey: string;
  reach(index: number): void;
  /** Whether the rows are still those of an earlier query. */
  isWaiting(): boolean;
  /** The arrow keys go up from the first row. */
  onLeave(): void;
  ref?: Ref<HTMLDivElement>;
  onOpen(snippet: Snippet): void;
  onDelete(snippet: Snippet): void;
  /** Given for the snippets of teams: who may not change one only looks at it. */
  mayChange?(snippet: Snippet): boolean;
}

/** Drawn above and below what is visible, so that a turn of the wheel finds its rows there. */
const SPARE_ROWS = 12;
const HEADINGS_HEIGHT = 34;
/** Columns whose headings are only read out: the signs below them say it all. */
const SILENT = new Set(['columnType', 'columnActions']);

/** Where the rows begin in the page that scrolls, and how much of its top is covered by what stays there. */
const placeOf = (list: HTMLElement | null) => {
  const page = list?.closest('main');
  if (!list || !page) return { page: null, above: 0, covered: 0, height: 0 };
  const top = page.getBoundingClientRect().top;
  return {
    page,
    above: list.getBoundingClientRect().top - top,
    covered: page.querySelector<HTMLElement>(`.${STAYS}`)?.offsetHeight ?? 0,
    height: page.clientHeight,
  };
};

/** Draws only the rows in view, however many there are. One stop of the Tab key; arrows choose the row. */
export const SnippetList = (props: Props) => {
  const { label, rows, total, queryKey, reach, isWaiting, onLeave, onOpen, onDelete, mayChange, ref } = props;
  const t = useTranslate();
  const listId = useId();
  const list = useRef<HTMLDivElement>(null);
  /** Enter was pressed while the rows were those of an earlier query. */
  const opensNext = useRef(false);
  /** The keyboard only comes back to it, from a dialog or another program. */
  const isBack = useRef(false);
  /** Whether the whole row could be seen when the keyboard left. */
  const wasInSight = useRef(false);
  const [view, setView] = useState({ first: 0, count: 20 });
  const [chosen, setChosen] = useState<{ index: number; id?: Snippet['id'] }>({ index: 0 });
  // Rows move when others come or go: the keyboard stays with its snippet, else with its place.
  const place = chosen.id === undefined ? -1 : rows.findIndex((row) => row?.id === chosen.id);
  const active = Math.max(0, Math.min(place === -1 ? chosen.index : place, total - 1));
  const setActive = (index: number) => setChosen({ index, id: rows[index]?.id });

  // Once the form or the question is closed, the keys mean this row. Its buttons may be gone by then, the list stays.
  const choose = useCallback(({ id }: Snippet, index: number) => {
    setChosen({ index, id });
    list.current?.parentElement?.focus();
  }, []);
  const open = useCallback(
    (snippet: Snippet, index: number) => {
      choose(snippet, index);
      onOpen(snippet);
    },
    [choose, onOpen],
  );
  const remove = useCallback(
    (snippet: Snippet, index: number) => {
      choose(snippet, index);
      onDelete(snippet);
    },
    [choose, onDelete],
  );

  const measure = () => {
    const { above, height } = placeOf(list.current);
    const first = Math.floor(Math.max(0, -above) / ROW_HEIGHT);
    const count = Math.ceil(height / ROW_HEIGHT) + 1;
    setView((held) => (held.first === first && held.count === count ? held : { first, count }));
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: for the next query, not for the next render
  useLayoutEffect(() => {
    const { page, above, covered } = placeOf(list.current);
    if (page && above < covered) page.scrollTop += above - covered - HEADINGS_HEIGHT;
    setChosen({ index: 0 });
    measure();
  }, [queryKey]);

  useLayoutEffect(() => {
    const grid = list.current?.parentElement;
    // A dialog that closes hands it the keyboard back, which would scroll to the middle of the list.
    if (!grid) return;
    grid.focus = () => {
      isBack.current = true;
      HTMLElement.prototype.focus.call(grid, { preventScroll: true });
      // Rows that came meanwhile may have pushed this one away.
      requestAnimationFrame(() => wasInSight.current && keepInSight.current());
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: follows the page, which stays the same
  useEffect(() => {
    const { page } = placeOf(list.current);
    if (!page) return undefined;
    const observer = new ResizeObserver(measure);
    observer.observe(page);
    page.addEventListener('scroll', measure, { passive: true });
    return () => {
      observer.disconnect();
      page.removeEventListener('scroll', measure);
    };
  }, []);

  useEffect(() => {
    if (!opensNext.current || isWaiting()) return;
    opensNext.current = false;
    if (rows[active]) open(rows[active], active);
  });

  const from = Math.max(0, view.first - SPARE_ROWS);
  const to = Math.min(total, view.first + view.count + SPARE_ROWS);
  useEffect(() => reach(to - 1));

  /** How far the page must scroll for a row, up or down. */
  const wayTo = (index: number) => {
    const { above, covered, height } = placeOf(list.current);
    const top = above + index * ROW_HEIGHT;
    return top < covered ? top - covered : Math.max(0, top + ROW_HEIGHT - height);
  };
  const moveTo = (index: number) => {
    const next = Math.max(0, Math.min(total - 1, index));
    setActive(next);
    const { page } = placeOf(list.current);
    if (!page) return;
    // With the first row the page's own head comes back, as far as there is room.
    if (next === 0) page.scrollTop = 0;
    page.scrollTop += wayTo(next);
  };
  /** For the next frame, by which a key may have led on. */
  const keepInSight = useRef(() => {});
  keepInSight.current = () => {
    if (wayTo(active)) moveTo(active);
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
    opensNext.current = event.key === 'Enter' && isWaiting();
    if (event.key === 'ArrowUp' && active === 0) onLeave();
    else if (target !== undefined) moveTo(target);
    else if (event.key === 'Enter' && snippet && !opensNext.current) open(snippet, active);
    else if (event.key === 'Delete' && snippet && (mayChange?.(snippet) ?? true)) remove(snippet, active);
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
      ref={ref}
      role="grid"
      tabIndex={0}
      aria-label={label}
      aria-rowcount={total + 1}
      aria-activedescendant={`${listId}-${active}`}
      onKeyDown={onKeyDown}
      // Tab would leave the page in the middle of the list, wherever its row is. Whoever comes back finds it as it was.
      onFocus={({ currentTarget, relatedTarget }) => {
        const isFromPage = currentTarget.closest('#app-container')?.contains(relatedTarget);
        if ((isBack.current && !isFromPage) || !currentTarget.matches(':focus-visible')) return;
        requestAnimationFrame(() => keepInSight.current());
      }}
      onBlur={({ currentTarget }) => {
        // A window that is left keeps its focus.
        isBack.current = document.activeElement === currentTarget;
        wasInSight.current = Math.abs(wayTo(active)) < 1;
      }}
      className={ofTeams ? 'of-teams' : undefined}
      sx={[
        rowStyles,
        {
          flex: 'none',
          border: 1,
          borderColor: 'divider',
          borderRadius: 1,
          overflow: 'hidden',
          // The row's own mark shows where one is; the ring would only double it.
          '&:focus-visible': { outline: 'none' },
          '& .headings': {
            height: HEADINGS_HEIGHT,
            typography: 'caption',
            color: 'text.secondary',
          },
        },
      ]}
    >
      <Box role="row" aria-rowindex={1} className="row headings">
        {headings.map((heading) => (
          <Box
            key={heading}
            component="span"
            role="columnheader"
            sx={SILENT.has(heading) ? visuallyHidden : undefined}
          >
            {t(`manageResources.${heading}`)}
          </Box>
        ))}
      </Box>
      <Box ref={list} role="rowgroup">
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
