import { authService } from '#renderer/foundation/authService.ts';
import { isTriggerBasedOnlyActivation, TRIGGER_DISPLAY_CACHE_KEY } from '#shared/activationModes.ts';
import { sharedKeysOf, type TriggerRow, triggerLiteralOf } from '#shared/snippet/triggerRules.ts';

const needsNoPrefix = (): boolean => {
  try {
    const stored = JSON.parse(authService.getLocalStorageItem(TRIGGER_DISPLAY_CACHE_KEY) ?? 'null');
    return isTriggerBasedOnlyActivation(stored?.activationMode);
  } catch {
    return false;
  }
};

/** A snippet's trigger as its user has to type it: with the hotkey, the prefix only tells equal keys apart. */
export const displayTriggerOf = (row: TriggerRow, rows: readonly TriggerRow[]): string => {
  if (!needsNoPrefix()) return triggerLiteralOf(row);
  const key = typeof row.key === 'string' ? row.key : '';
  return sharedKeysOf(rows).has(key) ? triggerLiteralOf(row) : key;
};
