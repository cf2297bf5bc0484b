/** Finds the snippet behind a captured trigger: at the server, or on this computer while that is out of reach. */

import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { apiClient, type Reply } from '#renderer/foundation/apiClient.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { isCutOff } from '#renderer/foundation/isCutOff.ts';
import {
  asFailure,
  EXECUTE_RESOURCE_TIMEOUT_MS,
  HTTP_CODES,
  isUnreachable,
} from '#renderer/foundation/requestPolicy.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { pause } from '#shared/pause.ts';
import { errorMessage } from '#shared/plainError.ts';
import type {
  AmbiguousResourceSet,
  CachedExecutionResource,
  ExecutedResourceEntry,
  Id,
  PickedRow,
} from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';

const AWAY_MS = 30_000;
/** A snippet that comes later than this would surprise the user. */
const LATE_MS = 2500;
/** How long the server may take: somebody waits with their hands on the keys. */
const PATIENCE_MS = 1200;
const LONGEST_KEY = 200;
const NOT_MODIFIED = 304;

export interface ExecuteResourceBody {
  userId: Id;
  resourceKeyIdentifier: string;
  accessToken: string | null;
}

export interface ResourceExecutionResult {
  status?: 'success' | 'error';
  key?: string;
  resources?: PickedRow[];
  offline?: boolean;
  demo?: boolean;
  errorReason?: string;
  errorCode?: string | undefined;
  httpStatus?: number | undefined;
  code?: string;
}

type Known = CachedExecutionResource | AmbiguousResourceSet | ExecutedResourceEntry | null;

let awayUntil = 0;

/** The server has been heard of. */
export const resetServerUnreachable = (): void => {
  awayUntil = 0;
};

const isSet = (known: Known): known is AmbiguousResourceSet => known !== null && 'ambiguous' in known;

const rowOf = (known: CachedExecutionResource | ExecutedResourceEntry): PickedRow => ({
  ...(known.id !== null && { id: Number(known.id) }),
  key: known.key,
  lastModified: known.lastModified ?? known.updatedAt,
  type: known.type as PickedRow['type'],
  value: known.value,
  variableChoices: known.variableChoices ?? null,
});

const askOffline = async ({ userId, resourceKeyIdentifier: key }: ExecuteResourceBody) => {
  const found = await ask('lookupResourceOffline', { userId, key }, null);
  if (!found) return null;
  const rows = isSet(found) ? found.resources.map((row): PickedRow => ({ ...row })) : [rowOf(found)];
  const isUsable = isSet(found) ? rows.length > 1 : found.id > 0 && typeof found.value === 'string';
  return isUsable ? { key: found.key, resources: rows, status: 'success' as const, offline: true } : null;
};

/** An unchanged snippet needs not travel again. Rows from the library tell only with their choices that they are whole. */
const versionHeader = (known: Known): Record<string, string> => {
  if (!known || isSet(known) || !known.id || !('variableChoices' in known)) return {};
  const version = known.lastModified || known.updatedAt;
  return version ? { 'If-Modified-Since': version } : {};
};

const parsed = (data: unknown): Record<string, unknown> | null => {
  try {
    const value: unknown = typeof data === 'string' ? JSON.parse(data) : data;
    return value && typeof value === 'object' ? (value as Record<string, unknown>) : null;
  } catch {
    return null;
  }
};

/** What to show beside an error; a text that was meant for programs is no trigger. */
const errorStubs = (data: unknown, captured: string): PickedRow[] => {
  const stubsOf = (holder: Record<string, unknown> | null) => {
    const rows = Array.isArray(holder?.resources)
      ? (holder.resources as { type?: string; key?: unknown }[])
      : [];
    return rows
      .map((row) => ({ type: row?.type ?? 'code', key: row?.key }) as PickedRow)
      .filter(
        ({ key }) => typeof key === 'string' && key && key.length <= LONGEST_KEY && !/^\s*[{[]/.test(key),
      );
  };
  const body = parsed(data);
  for (const holder of [body, parsed(body?.message)]) {
    const stubs = stubsOf(holder);
    if (stubs.length > 0) return stubs;
  }
  return stubsOf({ resources: [{ key: captured }] });
};

/** The last answer for each of the user's own triggers is kept, for the next request and for times without a server. */
const remember = async (userId: Id, reply: Reply, result: ResourceExecutionResult) => {
  const [row, ...more] = result.resources ?? [];
  if (reply.status !== HTTP_CODES.OK || !row || more.length > 0 || row.teamId || row.companyId) return;
  await ask('rememberExecutedResource', {
    userId,
    key: String(result.key ?? row.key ?? ''),
    resource: {
      id: row.id ?? null,
      type: String(row.type ?? ''),
      value: String(row.value ?? ''),
      key: String(row.key ?? ''),
      lastModified: String(row.lastModified ?? ''),
      updatedAt: String(row.updatedAt ?? row.lastModified ?? ''),
      variableChoices: row.variableChoices ?? null,
    },
  });
};

const askServer = async (
  body: ExecuteResourceBody,
  known: Known,
): Promise<ResourceExecutionResult | undefined> => {
  const reply = await apiClient.post<Record<string, unknown>>(
    '/secured/execute-resource',
    JSON.stringify(body),
    {
      timeout: EXECUTE_RESOURCE_TIMEOUT_MS,
      // A request that the browser sends without asking the server first.
      headers: { 'Content-Type': 'text/plain', Accept: 'text/plain', ...versionHeader(known) },
    },
  );
  const answer = parsed(reply.data);
  const result = (parsed(answer?.data) ?? answer ?? undefined) as ResourceExecutionResult | undefined;
  // The user doesn't wait for it.
  if (result) void remember(body.userId, reply as unknown as Reply, result);
  return result;
};

/** Never rejects; nothing when the server's answer is empty. */
export const executeResourceByUser =
  (body: ExecuteResourceBody): AppThunk<Promise<ResourceExecutionResult | undefined>> =>
  async (dispatch, getState) => {
    const { resourceKeyIdentifier: key } = body;
    const succeed = <Result>(result: Result): Result => {
      dispatch({ type: actionTypes.GET_EXECUTE_RESOURCE_SUCCESS, payload: result });
      return result;
    };
    const fail = (failure: ResourceExecutionResult, data?: unknown): ResourceExecutionResult => {
      dispatch({ type: actionTypes.GET_EXECUTE_RESOURCE_ERROR, payload: { loading: false } });
      return { status: 'error', resources: errorStubs(data, key), ...failure };
    };

    const userId = authService.getUserId() ?? body.userId;
    const known: Known = await ask('lookupResourceForExecution', `${userId}.${key}`, null);
    if (known && !isSet(known) && known.id === DEMO_ID) {
      const { variableChoices: _none, ...row } = rowOf(known);
      return succeed({ key, resources: [row], status: 'success', demo: true });
    }

    const startedAt = Date.now();
    // Until the account has come nothing tells that the server answers at all.
    const hasAnswered = Boolean(getState().usersReducer.user?.id);
    if (isCutOff() || startedAt < awayUntil || !hasAnswered) {
      const offline = await askOffline(body);
      if (offline) return succeed(offline);
    }

    const asking = askServer(body, known);
    const late = pause(PATIENCE_MS).then(() => 'late' as const);
    // While the server looks for it the screens have time to draw.
    dispatch({ type: actionTypes.GET_EXECUTE_RESOURCE_REQUEST, payload: { loading: true } });
    try {
      // If the server hangs, the snippet comes from this computer's copy.
      const first = await Promise.race([asking, late]);
      const offline = first === 'late' ? await askOffline(body) : null;
      if (!offline) return succeed(first === 'late' ? await asking : first);
      awayUntil = Date.now() + AWAY_MS;
      asking.then(resetServerUnreachable, () => undefined);
      return succeed(offline);
    } catch (error) {
      const { response, code } = asFailure(error);
      if (response?.status === NOT_MODIFIED) {
        return known && !isSet(known)
          ? succeed({ key, resources: [rowOf(known)], status: 'success' })
          : fail({ errorReason: 'unexpected-304-empty-cache', httpStatus: NOT_MODIFIED });
      }
      if (isUnreachable(error)) {
        awayUntil = Date.now() + AWAY_MS;
        const offline = await askOffline(body);
        if (offline && Date.now() - startedAt <= LATE_MS) return succeed(offline);
        if (offline) return fail({ errorReason: 'offline-late', errorCode: code });
      }
      const data = parsed(response?.data);
      const said = typeof data?.message === 'string' ? data.message : '';
      return fail(
        {
          errorReason: said || errorMessage(error) || 'unknown',
          httpStatus: response?.status,
          errorCode: typeof data?.code === 'string' ? data.code : code,
        },
        response?.data,
      );
    }
  };
