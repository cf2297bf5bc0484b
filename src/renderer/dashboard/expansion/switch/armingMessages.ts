/** What the main process is told of the account when expansion is switched on. */

import type { UserAccount } from '#renderer/foundation/account.ts';
import type { AICommand, Id, WatcherToggle } from '#shared/records.ts';
import { readTriggerSettings } from './triggerSettings.ts';

export const watcherToggle = (account: UserAccount): WatcherToggle => {
  const { resourceTrigger, previewResourceTrigger, aiEnhanceTrigger, aiSpeechTrigger } = readTriggerSettings(
    account.triggersState,
  );
  return {
    state: true,
    hotkey: account.hotkey ?? undefined,
    previewHotkey: account.previewHotkey ?? undefined,
    aiEnhanceHotkey: account.aiEnhanceHotkey ?? undefined,
    // Each by name: switching off has switched them off, and one that isn't named would stay so.
    triggersState: {
      ...account.triggersState,
      resourceTrigger,
      previewResourceTrigger,
      aiEnhanceTrigger,
      aiSpeechTrigger,
    },
  };
};

/** A command as older and newer servers write it. */
type StoredCommand = Partial<AICommand> & {
  key?: Id;
  keybind?: string | null;
  userId?: Id;
  invokingImmediately?: boolean;
  model_tier?: AICommand['modelTier'];
};

export const aiCommandList = ({ aiCommands }: UserAccount): AICommand[] =>
  ((aiCommands ?? []) as StoredCommand[]).map((stored) => ({
    id: stored.id ?? stored.key ?? stored.command ?? '',
    name: stored.name ?? stored.command ?? '',
    keybinds: (stored.keybinds ?? [stored.keybind]).filter((keybind): keybind is string => Boolean(keybind)),
    command: stored.command ?? '',
    user_id: stored.user_id ?? stored.userId ?? '',
    invokingImediately: stored.invokingImediately === true || stored.invokingImmediately === true,
    billingType: stored.billingType as AICommand['billingType'],
    modelTier: stored.modelTier ?? stored.model_tier ?? 'rapid',
  }));
