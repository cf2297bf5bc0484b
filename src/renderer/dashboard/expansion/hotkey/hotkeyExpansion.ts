/** A word was captured by the hotkey: the dashboard finds its snippet and says where it goes from there. */

import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask, listen, tell } from '#renderer/foundation/bridge.ts';
import { HTTP_CODES } from '#renderer/foundation/requestPolicy.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { tDirect } from '#renderer/foundation/translation.tsx';
import type { NoticePayload } from '#shared/messages.ts';
import { pause } from '#shared/pause.ts';
import type { Id, PickedRow } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { findDynamicVariableMatches } from '#shared/snippet/dynamicVariables.ts';
import { showPageNotification } from '../notices/pageNotification.ts';
import {
  executeResourceByUser,
  type ResourceExecutionResult,
  resetServerUnreachable,
} from './executeResourceByUser.ts';
import { executionText, isSignInFailure, type LibraryGlance } from './executionText.ts';

const MOST_KEYS = 5;
/** How long the library may take to come up to date: somebody waits with their hands on the keys. */
const PATIENCE_MS = 1200;

type Captured = NoticePayload<'ExecuteResourceRequest'>;

const glanceAtLibrary = async (): Promise<LibraryGlance> => {
  const first = await ask('getAllCachedResources', { after: Number.MIN_SAFE_INTEGER }, []);
  const rows = first.filter(({ id }) => id !== DEMO_ID);
  const keys = rows.slice(0, MOST_KEYS).map(({ key }) => key);
  return { isEmpty: rows.length === 0, keys: keys.filter(Boolean).join(', ') };
};

/** Another computer may have made the snippet a moment ago. The service hears nothing of the word. */
const hasCome = async (userId: Id, key: string): Promise<boolean> => {
  await Promise.race([resourceSyncService.requestSync(userId, { delayMs: 0 }), pause(PATIENCE_MS)]);
  return (await ask('lookupResourceOffline', { userId, key }, null)) !== null;
};

export const createHotkeyExpansion = (store: WindowStore) => {
  const fail = async (result: ResourceExecutionResult, { oldClipboard, captureSeq }: Captured) => {
    const [row] = result.resources ?? [];
    const { errorReason, errorCode, httpStatus } = result;
    tell('abortResourceExecution', {
      ...(row && { resource: row }),
      oldClipboard,
      captureSeq,
      ...(errorReason && { errorReason }),
      ...(errorCode && { errorCode }),
      ...(httpStatus && { httpStatus }),
    });
    const library = httpStatus === HTTP_CODES.NOT_FOUND ? await glanceAtLibrary() : null;
    const text = tDirect(...executionText(result, library));
    void showPageNotification(text);
    void store.dispatch(setSnackbarMessage(text, 'error'));
  };

  const openFillIn = async (
    row: PickedRow,
    foundDynamicVariables: string[],
    more: Pick<ResourceExecutionResult, 'demo' | 'offline'> & Omit<Captured, 'resourceKeyIdentifier'>,
  ) => {
    const display = await ask('getCursorDisplay');
    await ask('openReplacementWindow', {
      foundDynamicVariables,
      resource: { ...row, resourceKeyIdentifier: row.key ?? '' },
      quickAccess: false,
      previewWindowAccess: false,
      fromMultipleResourcesWindow: false,
      ...(display && { preferredDisplayId: display.id }),
      ...more,
    });
  };

  /** Success is said once the text has arrived. */
  const succeed = async (result: ResourceExecutionResult, { oldClipboard, captureSeq }: Captured) => {
    const { resources = [], offline, demo } = result;
    const [row] = resources;
    const more = { oldClipboard, captureSeq, ...(offline && { offline }) };
    if (resources.length > 1) {
      await ask('openMultipleResourcesWindow', { resources, ...more });
      return;
    }
    if (!row) {
      await ask('restoreCapturedClipboard', { oldClipboard, captureSeq });
      return;
    }
    const fields = findDynamicVariableMatches(row.value);
    if (fields.length > 0) {
      await openFillIn(row, fields, { ...more, ...(demo && { demo }) });
      return;
    }
    tell('pasteResolvedResource', {
      resource: {
        ...row,
        id: row.id ?? 0,
        key: row.key ?? '',
        value: row.value ?? '',
        type: row.type ?? 'text',
      },
      resourceKeyIdentifier: row.key ?? '',
      fullName: authService.getLocalStorageItem('fullName') ?? '',
      email: authService.getLocalStorageItem('email') ?? '',
      ...more,
      ...(demo && { demo }),
    });
  };

  const handle = async (captured: Captured) => {
    const { resourceKeyIdentifier, oldClipboard, captureSeq, isUnknown } = captured;
    track('resource_executed_attempt', { source: 'watcher' });
    const userId = authService.getUserId();
    if (isUnknown && userId && !(await hasCome(userId, resourceKeyIdentifier))) {
      await fail({ status: 'error', httpStatus: HTTP_CODES.NOT_FOUND }, captured);
      return;
    }
    const result =
      userId && resourceKeyIdentifier
        ? await store.dispatch(
            executeResourceByUser({
              userId,
              resourceKeyIdentifier,
              accessToken: authService.getLocalStorageItem('accessToken'),
            }),
          )
        : undefined;
    if (!result) {
      await ask('restoreCapturedClipboard', { oldClipboard, captureSeq });
      return;
    }
    const status = isSignInFailure(result.code) ? 'error' : result.status;
    const date = new Date().toISOString();
    const resources = (result.resources ?? []).map((row) => ({ ...row, status, date }));
    const routed = { ...result, status, resources };
    if (status === 'success') await succeed(routed, captured);
    else await fail(routed, captured);
  };

  return {
    /** Answers how to end it. */
    start(): () => void {
      window.addEventListener('online', resetServerUnreachable);
      const end = listen('ExecuteResourceRequest', (captured) => void handle(captured));
      return () => {
        window.removeEventListener('online', resetServerUnreachable);
        end();
      };
    },
  };
};
