/**
 * Finds snippets for what stands in a search field, and knows which of them is chosen. What this computer holds
 * shows at once; the service's list follows where it has more to say.
 */
import type { Resource } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import { timerBag } from '#shared/timerBag.ts';

export type ChooserRow = Pick<Resource, 'id' | 'key' | 'name' | 'value' | 'type'> &
  Partial<
    Pick<Resource, 'prefix' | 'teamName' | 'language' | 'tabSize' | 'theme' | 'variableChoices' | 'updatedAt'>
  >;

export interface SnippetPage {
  rows: ChooserRow[];
  /** The number of rows on all pages. */
  total: number;
}

export interface SnippetSource {
  /** Searches the library on this computer. */
  local(text: string): Promise<ChooserRow[]>;
  /** The service's list, from page 0; nothing when it can't be reached. Without it `local` is all there is. */
  page?(text: string, page: number): Promise<SnippetPage | undefined>;
  /** A text that is found on this computer is not asked for elsewhere. */
  localSuffices?: boolean;
}

export interface SearchState {
  text: string;
  rows: ChooserRow[];
  total: number;
  loading: boolean;
  /** Index of the highlighted row. */
  selected: number;
  previewing: boolean;
  /** The row that was chosen last is no more. */
  isGone: boolean;
}

const START: SearchState = {
  text: '',
  rows: [],
  total: 0,
  loading: false,
  selected: 0,
  previewing: false,
  isGone: false,
};

/** After the last key, before the service is asked. */
const LOAD_AFTER_MS = 600;
/** A service that takes longer doesn't keep what this computer holds from the list. */
const LATE_MS = 1000;

export const createSnippetSearch = ({ local, page, localSuffices = false }: SnippetSource) => {
  let state = START;
  /** The text whose rows are shown. Enter never takes a row of another one. */
  let answered: string | null = null;
  let nextPage = 0;
  const searches = requestToken();
  let isCurrent = searches.next();
  const timers = timerBag();
  const listeners = new Set<() => void>();

  let looking: Promise<void> = Promise.resolve();
  let loading: Promise<void> | undefined;
  /** Another first page was asked for while one was loading. */
  let again = false;

  const put = (part: Partial<SearchState>) => {
    state = { ...state, ...part };
    for (const listener of listeners) listener();
  };

  const isAnswered = () => answered === state.text;

  /** The same snippet stays highlighted when the service's rows take the place of this computer's. */
  const answer = (rows: ChooserRow[], total: number) => {
    const held = isAnswered() ? state.rows[state.selected]?.id : undefined;
    answered = state.text;
    put({
      rows,
      total,
      selected: Math.max(
        0,
        rows.findIndex(({ id }) => id === held),
      ),
    });
  };

  const findHere = (text: string) => local(text).catch(() => []);

  const takePage = async (found: SnippetPage | undefined, at: number, isMine: () => boolean) => {
    if (found && at > 0) {
      const known = new Set(state.rows.map(({ id }) => id));
      put({ rows: [...state.rows, ...found.rows.filter(({ id }) => !known.has(id))], total: found.total });
    } else if (found) {
      // This computer's rows may have come while the page was on its way.
      if (!localSuffices || !isAnswered()) answer(found.rows, found.total);
    } else if (at === 0 && !isAnswered()) {
      const rows = state.text.trim() ? [] : await findHere('');
      if (isMine()) answer(rows, rows.length);
    } else if (at > 0) {
      // The failed page counts as the last: the end of the list would else ask again and again.
      put({ total: state.rows.length });
    }
    if (found) nextPage = at + 1;
  };

  const loadFrom = async (first: number) => {
    if (!page) return;
    put({ loading: true });
    for (let at = first; ; at = 0) {
      again = false;
      const isMine = isCurrent;
      const found = await page(state.text, at).catch(() => undefined);
      if (isMine()) await takePage(found, at, isMine);
      if (isMine() || !again) break;
    }
    loading = undefined;
    put({ loading: false });
  };

  /** One load at a time; a first page that is asked for meanwhile follows it. */
  const load = (at = 0): Promise<void> => {
    timers.stop('load');
    if (loading) again = true;
    else loading = loadFrom(at);
    return loading;
  };

  const lookHere = async (isMine: () => boolean) => {
    const rows = await findHere(state.text);
    if (!isMine()) return;
    if (rows.length || !page) answer(rows, rows.length);
    else put({ rows: [], total: 0, selected: 0 });
    if (page && !(localSuffices && rows.length)) timers.after('load', LOAD_AFTER_MS, () => void load());
  };

  const untilAnswered = () =>
    new Promise<void>((resolve) => {
      const look = () => {
        if (!isAnswered()) return;
        listeners.delete(look);
        resolve();
      };
      listeners.add(look);
    });

  const showHereWhenLate = (isMine: () => boolean) =>
    timers.after('late', LATE_MS, async () => {
      const rows = await findHere('');
      if (isMine() && !isAnswered() && rows.length) answer(rows, rows.length);
    });

  const search = (text: string, isGone = false): void => {
    isCurrent = searches.next();
    timers.stopAll();
    put({ text, isGone });
    if (page && !text.trim()) {
      void load();
      showHereWhenLate(isCurrent);
    } else looking = lookHere(isCurrent);
  };

  return {
    state: (): SearchState => state,
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },

    /** To be called at each key in the field. */
    search: (text: string): void => search(text),

    /** The chosen row is no more: others of the list may be old as well. */
    searchAnew(): void {
      answered = null;
      search(state.text, true);
    },

    /** The list has been scrolled near its end. */
    more(): void {
      if (!loading && state.rows.length < state.total) void load(nextPage);
    },

    /** The highlighted row of what the field says now, once that is known. */
    async chosen(): Promise<ChooserRow | undefined> {
      const isMine = isCurrent;
      await looking;
      if (isMine() && !isAnswered()) await Promise.race([load(), untilAnswered()]);
      return isMine() && isAnswered() ? state.rows[state.selected] : undefined;
    },

    select(index: number): void {
      if (index >= 0 && index < state.rows.length) put({ selected: index });
    },

    preview(previewing: boolean): void {
      if (!previewing || state.rows.length) put({ previewing });
    },

    /** Forgets the text and its rows. */
    reset(): void {
      isCurrent = searches.next();
      timers.stopAll();
      answered = null;
      put({ ...START, loading: state.loading });
    },
  };
};

export type SnippetSearch = ReturnType<typeof createSnippetSearch>;
