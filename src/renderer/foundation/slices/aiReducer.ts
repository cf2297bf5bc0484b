import { slice } from './slice.ts';

/** One reply of the assistant or of an AI command. */
export interface AIResponse {
  /** When it was made, in ms. */
  id: number;
  /** The user has put it into the text. */
  applied?: boolean;
  error?: boolean;
  errorCode?: string;
  content?: string;
  [field: string]: unknown;
}

export interface AIState {
  loading: boolean;
  error: true | null;
  responses: AIResponse[];
}

const initial: AIState = { loading: false, error: null, responses: [] };

const start = (state: AIState): AIState => ({ ...state, loading: true, error: null });
const fail = (state: AIState): AIState => ({ ...state, loading: false, error: true });
const add = (state: AIState, response: AIResponse): AIState => ({
  ...state,
  loading: false,
  responses: [...state.responses, response],
});

const mark =
  (applied: boolean) =>
  (state: AIState, { id }: { id: number }): AIState =>
    state.responses.some((response) => response.id === id)
      ? {
          ...state,
          responses: state.responses.map((response) =>
            response.id === id ? { ...response, applied } : response,
          ),
        }
      : state;

export const aiReducer = slice(initial, {
  AI_CHAT_REQUEST: start,
  AI_CHAT_SUCCESS: add,
  AI_CHAT_ERROR: fail,
  AI_RUN_COMMAND_REQUEST: start,
  AI_RUN_COMMAND_SUCCESS: add,
  AI_RUN_COMMAND_ERROR: fail,
  AI_APPLY_RESPONSE: mark(true),
  AI_REVERT_RESPONSE: mark(false),
  AI_CLEAR_RESPONSES: (state) => ({ ...state, responses: [] }),
  AI_REMOVE_RESPONSE: (state, { id }: { id: number }) => ({
    ...state,
    responses: state.responses.filter((response) => response.id !== id),
  }),
});
