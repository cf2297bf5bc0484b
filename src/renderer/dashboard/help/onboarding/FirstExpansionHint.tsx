import Box from '@mui/material/Box';
import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { DiagnosticsDialog } from '#renderer/dashboard/expansion/diagnostics/DiagnosticsDialog.tsx';
import { saveTriggerSettings } from '#renderer/dashboard/expansion/switch/triggerSettings.ts';
import { useWaylandBareHotkeyHint } from '#renderer/dashboard/expansion/triggers/hotkeyHazards.ts';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { windowBridge } from '#renderer/foundation/bridge.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { CapText } from '#renderer/ui/CapText.tsx';
import { splitLeadingPrefix } from '#shared/snippet/triggerRules.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { CardFrame } from './CardFrame.tsx';
import { usesHotkey } from './guideCard.ts';
import { useExampleTrigger } from './useExampleTrigger.ts';
import { useLinuxHotkeyFlags } from './useLinuxHotkeyFlags.ts';

/** Invites to a first expansion in another application, as this account and this computer do it. */
export const FirstExpansionHint = ({ dismiss }: { dismiss(): void }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const user = useDashboard((state) => state.usersReducer.user);
  const { resourcesCount, resourcesCountLoader } = useDashboard((state) => state.resourcesReducer);
  const { pureWayland, hotkeyUnsupported } = useLinuxHotkeyFlags();
  const { literal, bareKey } = useExampleTrigger(user?.id, resourcesCount);
  const [switching, setSwitching] = useState(false);
  const told = useRef(false);

  const isEmpty = !resourcesCountLoader && resourcesCount === 0;
  const byHotkey = usesHotkey(user);
  const lacksHotkey = byHotkey && !user?.hotkey;
  const hotkeyHint = useWaylandBareHotkeyHint(user?.hotkey ?? '');
  const { prefix, word } = splitLeadingPrefix(literal);
  const needsPrefix = !isEmpty && !pureWayland && !byHotkey && Boolean(prefix && word);

  const offersInline = !isEmpty && lacksHotkey;
  useEffect(() => {
    if (!offersInline || told.current) return;
    told.current = true;
    track('hotkey_mode_without_hotkey', { os: windowBridge()?.platform ?? 'unknown' });
  }, [offersInline]);

  const bodyKey = (): TextKey => {
    if (isEmpty) return 'firstExpansion.emptyBody';
    if (pureWayland) return 'firstExpansion.bodyPureWayland';
    if (byHotkey && hotkeyUnsupported) return 'firstExpansion.bodyHotkeyUnsupported';
    if (lacksHotkey) return 'firstExpansion.bodyHotkeyNotSet';
    if (byHotkey) return 'firstExpansion.bodyHotkey';
    const isDelimiter = user?.triggersState?.inlineExpansionStyle === 'delimiter';
    return isDelimiter ? 'firstExpansion.bodyDelimiter' : 'firstExpansion.body';
  };

  const switchToInline = async () => {
    if (switching || !user?.id) return;
    setSwitching(true);
    track('hotkey_no_hotkey_switched_to_inline');
    const changes = { activationMode: 'inline', inlineExpansionStyle: 'instant' } as const;
    await dispatch(saveTriggerSettings(user.id, changes));
    resourceSyncService.setMainActive(true);
    dispatch(appActions.toggleResourcesWatcher(true));
    await resourceSyncService.applyActivationConfig(user.id, { mode: 'inline', expansionStyle: 'instant' });
    setSwitching(false);
  };

  const actions = isEmpty ? (
    <AppButton
      className="main-btn-primary"
      onClick={() => void navigate('/manage-resources?action=create-snippet')}
    >
      ✨ {t('firstExpansion.emptyCta')}
    </AppButton>
  ) : (
    offersInline && (
      <AppButton className="main-btn-primary" busy={switching} onClick={() => void switchToInline()}>
        ⌨️ {t('firstExpansion.switchToInlineCta')}
      </AppButton>
    )
  );

  const hotkey = appUtils.replaceAllMacCommandsForTrigger(user?.hotkey ?? '');
  return (
    <CardFrame
      icon={<span aria-hidden>🚀</span>}
      title={t(isEmpty ? 'firstExpansion.emptyTitle' : 'firstExpansion.title')}
      actions={actions || undefined}
      closeLabel={t('firstExpansion.dismissAria')}
      onClose={dismiss}
    >
      <CapText text={t(bodyKey())} caps={{ trigger: literal, key: bareKey, hotkey }} />
      {needsPrefix && <Box sx={{ mt: 0.5 }}>{t('firstExpansion.prefixRequired', { prefix })}</Box>}
      {!isEmpty && byHotkey && !hotkeyUnsupported && user?.hotkey && hotkeyHint && (
        <Box sx={{ mt: 0.5 }}>{hotkeyHint}</Box>
      )}
      {!isEmpty && (
        <Box sx={{ mt: 0.5 }}>
          <DiagnosticsDialog source="banner" />
        </Box>
      )}
    </CardFrame>
  );
};
