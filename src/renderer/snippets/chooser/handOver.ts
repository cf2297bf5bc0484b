/** What happens to a snippet that the user has chosen in one of the windows: pasted, or filled in first. */
import { authService } from '#renderer/foundation/authService.ts';
import { ask, tell } from '#renderer/foundation/bridge.ts';
import { track, trackProductUi } from '#renderer/foundation/telemetry/productTelemetry.ts';
import type { ExecuteResourcePayload, ReplacementWindowRequest } from '#shared/records.ts';
import { findDynamicVariableMatches } from '#shared/snippet/dynamicVariables.ts';
import type { ChooserRow } from './snippetSearch.ts';

/** What the window knows of its opening, for whoever goes on with the snippet. */
export type Origin = Pick<
  ExecuteResourcePayload & ReplacementWindowRequest,
  'quickAccess' | 'previewWindowAccess' | 'fromMultipleResourcesWindow' | 'captureSeq' | 'offline'
> & { oldClipboard?: string; expansionPunctuation?: ',' | '.' };

interface HandOver {
  origin: Origin;
  /** For the usage events. */
  source: 'quick_access' | 'preview_window' | 'multiple_resources_window';
  /** The window makes room for the next one. A paste hides it by itself. */
  close(): void;
}

/** Whose name and address a snippet may ask for. */
export const signedInPerson = () => ({
  fullName: authService.getLocalStorageItem('fullName') ?? undefined,
  email: authService.getLocalStorageItem('email') ?? undefined,
});

/** Only once the key that chose is through: else the application in front would get it. */
export const pasteSoon = (payload: ExecuteResourcePayload): void => {
  setTimeout(() => tell('pasteResolvedResource', payload), 0);
};

export const handOver = async (row: ChooserRow, { origin, source, close }: HandOver): Promise<void> => {
  const foundDynamicVariables = findDynamicVariableMatches(row.value);
  if (foundDynamicVariables.length) {
    close();
    const display = await ask('getCursorDisplay');
    await ask('openReplacementWindow', {
      ...origin,
      foundDynamicVariables,
      resource: { ...row, resourceKeyIdentifier: row.key },
      preferredDisplayId: display?.id,
    });
    return;
  }
  const { id, key, type } = row;
  track('resource_executed_attempt', { source, type });
  trackProductUi('resource.execute_ui', { source, id, type });
  pasteSoon({ ...origin, resource: row, resourceKeyIdentifier: key, ...signedInPerson() });
};
