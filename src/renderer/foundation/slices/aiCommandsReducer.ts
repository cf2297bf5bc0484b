import type { AICommand } from '#shared/records.ts';
import { eachOnce } from './eachOnce.ts';
import { slice } from './slice.ts';

export interface AICommandsState {
  loader: boolean;
  /** Loaded so far, each once. */
  list: AICommand[];
  /** How many the server holds. */
  total: number;
  page: number;
  hasMore: boolean;
  error: true | null;
  current: AICommand | null;
}

const initial: AICommandsState = {
  loader: false,
  list: [],
  total: 0,
  page: 0,
  hasMore: true,
  error: null,
  current: null,
};

interface PageBody {
  data?: AICommand[];
  items?: AICommand[];
  total?: number;
  page?: number;
  hasMore?: boolean;
}
interface PageReply {
  data?: PageBody | AICommand[];
  headers?: Record<string, unknown>;
}
type PagePayload = PageReply & { response?: PageReply; page?: number; infiniteScroll?: boolean };

const identityOf = (command: AICommand & { keybind?: string }): string =>
  command.id ? `id ${command.id}` : `${command.name}|${command.keybind}`;

const addPage = (state: AICommandsState, payload: PagePayload): AICommandsState => {
  const reply = payload.response ?? payload;
  const body: PageBody = Array.isArray(reply.data) ? { data: reply.data } : (reply.data ?? {});
  const items = Array.isArray(body.data) ? body.data : (body.items ?? []);
  const header = reply.headers?.['x-total-count'];
  const headerTotal = header == null ? Number.NaN : Number(header);
  const isCounted = Number.isFinite(headerTotal);
  const mayHaveMore = isCounted
    ? state.list.length + items.length < headerTotal
    : (body.hasMore ?? items.length > 0);
  const list = eachOnce(payload.infiniteScroll ? [...state.list, ...items] : items, identityOf);
  return {
    ...state,
    loader: false,
    list,
    total: isCounted ? headerTotal : (body.total ?? state.total),
    page: payload.page ?? body.page ?? state.page,
    // A page that brings nothing new ends the list, whatever the server counts.
    hasMore: mayHaveMore && (!payload.infiniteScroll || list.length > state.list.length),
  };
};

const start = (state: AICommandsState): AICommandsState => ({ ...state, loader: true, error: null });
const end = (state: AICommandsState): AICommandsState => ({ ...state, loader: false });
const fail = (state: AICommandsState): AICommandsState => ({ ...state, loader: false, error: true });

export const aiCommandsReducer = slice(initial, {
  RESET_AI_COMMANDS: () => initial,
  GET_AI_COMMANDS_REQUEST: start,
  GET_AI_COMMANDS_SUCCESS: addPage,
  GET_AI_COMMANDS_ERROR: fail,
  GET_AI_COMMAND_REQUEST: (state) => ({ ...state, loader: true, current: null }),
  // The whole reply, its body, or the command alone.
  GET_AI_COMMAND_SUCCESS: (
    state,
    payload?: AICommand & { data?: AICommand & { data?: AICommand } },
  ): AICommandsState => ({
    ...state,
    loader: false,
    current: payload?.data?.data ?? payload?.data ?? payload ?? null,
  }),
  GET_AI_COMMAND_ERROR: end,
  POST_AI_COMMAND_REQUEST: start,
  POST_AI_COMMAND_SUCCESS: end,
  POST_AI_COMMAND_ERROR: fail,
  PUT_AI_COMMAND_REQUEST: start,
  PUT_AI_COMMAND_SUCCESS: end,
  PUT_AI_COMMAND_ERROR: fail,
  DELETE_AI_COMMAND_REQUEST: start,
  DELETE_AI_COMMAND_SUCCESS: end,
  DELETE_AI_COMMAND_ERROR: fail,
});
