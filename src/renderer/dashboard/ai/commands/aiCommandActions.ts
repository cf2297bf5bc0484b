/** The service's calls for AI commands. The account and the main process's hotkeys follow each change at once. */
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import {
  apiClient,
  type Changes,
  once,
  type Query,
  type Reply,
  type Wrapped,
} from '#renderer/foundation/apiClient.ts';
import { tell } from '#renderer/foundation/bridge.ts';
import { serverAction } from '#renderer/foundation/serverAction.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import type { AICommand, Id } from '#shared/records.ts';

const PATH = '/secured/ai/commands';

export interface CommandBody {
  name: string;
  command: string;
  /** The service spells it with one "m". */
  invokingImediately: boolean;
  billingType: AICommand['billingType'];
  modelTier: AICommand['modelTier'];
  /** Null: the command has no hotkey. */
  keybind?: string | null;
}

type CommandReply = Reply<Wrapped<AICommand>>;

export const getAICommands =
  (query: Query): AppThunk<Promise<Reply<Wrapped<AICommand[]>> | undefined>> =>
  async (dispatch) => {
    dispatch({ type: actionTypes.GET_AI_COMMANDS_REQUEST, payload: { loader: true } });
    try {
      const response = await apiClient.get<Wrapped<AICommand[]>>(PATH, query);
      const payload = { response, infiniteScroll: query.infiniteScroll === true };
      dispatch({ type: actionTypes.GET_AI_COMMANDS_SUCCESS, payload });
      return response;
    } catch {
      dispatch({ type: actionTypes.GET_AI_COMMANDS_ERROR, payload: { loader: false } });
      return undefined;
    }
  };

export const getAICommand = serverAction(
  'GET_AI_COMMAND',
  (id: Id) => apiClient.get<Wrapped<AICommand>>(`${PATH}/${id}`),
  { loading: 'loader' },
);

const post = serverAction(
  'POST_AI_COMMAND',
  (body: CommandBody, formId?: string) => apiClient.post<Wrapped<AICommand>>(PATH, body, once(formId)),
  { loading: 'loader', passOn: true },
);

const put = serverAction(
  'PUT_AI_COMMAND',
  async (id: Id, body: Changes<CommandBody>) => {
    const reply = await apiClient.put<Wrapped<AICommand>>(`${PATH}/${id}`, body);
    if (!reply.data.data) throw new Error('Backend did not return updated command');
    return reply;
  },
  { loading: 'loader', passOn: true },
);

const remove = serverAction('DELETE_AI_COMMAND', (id: Id) => apiClient.deleteMethod(`${PATH}/${id}`), {
  loading: 'loader',
});

const changeAccount =
  (change: (commands: AICommand[]) => AICommand[]): AppThunk<void> =>
  (dispatch, getState) => {
    const { user } = getState().usersReducer;
    if (!user) return;
    const data = { ...user, aiCommands: change(user.aiCommands ?? []) };
    dispatch({ type: actionTypes.GET_USER_SUCCESS, payload: { data } });
  };

const without = (commands: AICommand[], id: Id) => commands.filter((held) => String(held.id) !== String(id));

/** With the same form's id the service answers a repeated creation with the command that it made the first time. */
export const createAICommand =
  (body: CommandBody, formId?: string): AppThunk<Promise<CommandReply>> =>
  async (dispatch, getState) => {
    const reply = await dispatch(post(body, formId));
    // Some servers answer the command alone.
    const command = reply.data.data ?? (reply.data as unknown as AICommand);
    dispatch(changeAccount((commands) => [...without(commands, command.id), command]));
    // While expansion is off nothing is bound: the next switch-on brings the whole list.
    if (getState().generalReducer.watchResources) tell('upsertAICommandBinding', command);
    return reply;
  };

export const updateAICommand =
  (id: Id, body: Changes<CommandBody>): AppThunk<Promise<CommandReply>> =>
  async (dispatch) => {
    const reply = await dispatch(put(id, body));
    const command = reply.data.data;
    dispatch(changeAccount((commands) => [...without(commands, id), command]));
    tell('upsertAICommandBinding', command);
    return reply;
  };

export const deleteAICommand =
  (id: Id): AppThunk<Promise<Reply<unknown> | undefined>> =>
  async (dispatch) => {
    const reply = await dispatch(remove(id));
    if (!reply) return undefined;
    dispatch(changeAccount((commands) => without(commands, id)));
    tell('removeAICommandBinding', { id });
    return reply;
  };

export const resetAICommands = () => ({ type: actionTypes.RESET_AI_COMMANDS });
