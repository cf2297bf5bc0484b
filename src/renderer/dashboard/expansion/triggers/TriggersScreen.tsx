/** "Activation": how snippets fire, and which hotkeys act. Each change is saved at once. */
import AutoFixHigh from '@mui/icons-material/AutoFixHigh';
import Bolt from '@mui/icons-material/Bolt';
import MicNone from '@mui/icons-material/MicNone';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Box from '@mui/material/Box';
import { useState } from 'react';
import { statisticsOf } from '#renderer/dashboard/data/statisticsReducer.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { windowBridge } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { allCachedTriggers } from '#renderer/foundation/sync/cachePieces.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import { useChosen } from '#renderer/ui/form/useChosen.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import type { ActivationMode } from '#shared/records.ts';
import { pushToTalkChordLabel } from '#shared/speech/pushToTalkChordLabel.ts';
import type { TextIn } from '#shared/translationTable.ts';
import { DiagnosticsDialog } from '../diagnostics/DiagnosticsDialog.tsx';
import { realExpansionSeen } from '../health/activationFlags.ts';
import { useExpansionReadiness } from '../health/useExpansionReadiness.ts';
import { useInputAccess } from '../permissions/useInputAccess.ts';
import { readTriggerSettings } from '../switch/triggerSettings.ts';
import { ActivationModeSwitch } from './ActivationModeSwitch.tsx';
import { isWaylandDisplayServer, useDisplayServer } from './hotkeyHazards.ts';
import { keyboardOf } from './keyboardOf.ts';
import { SuggestionSettings } from './SuggestionSettings.tsx';
import {
  type Activation,
  saveActivationConfig,
  saveTriggerSwitch,
  type TriggerSwitch,
} from './saveTriggers.ts';
import { TriggerBadge, TriggerCard } from './TriggerCard.tsx';

const SnippetHotkeyPicker = lazyComponent(
  async () => (await import('./HotkeyPicker.tsx')).SnippetHotkeyPicker,
);
const PreviewHotkeyPicker = lazyComponent(
  async () => (await import('./HotkeyPicker.tsx')).PreviewHotkeyPicker,
);

const ACCESS_LOOK_MS = 5000;
const MOST_NAMED = 12;

const TriggersScreen = () => {
  const { locale, t } = useLocale();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const expansions = useDashboard(
    (state) => statisticsOf(state.statisticsReducer, state.usersReducer.user?.id)?.resources_success,
  );
  const stored = readTriggerSettings(user?.triggersState);
  const [shown, choose] = useChosen(stored);
  const { activationMode, inlineExpansionStyle, inlineExpandOnPunctuation } = shown;
  const activation: Activation = { activationMode, inlineExpansionStyle, inlineExpandOnPunctuation };
  const [hasInputAccess, setInputAccess] = useState(false);
  const keyboard = keyboardOf(useExpansionReadiness(), locale);
  const onWayland = isWaylandDisplayServer(useDisplayServer());
  useInputAccess(ACCESS_LOOK_MS, (status) => setInputAccess(status?.ok === true));

  const change = (next: Partial<Activation>) => {
    if (next.inlineExpandOnPunctuation !== undefined)
      track('inline_punctuation_toggled', { on: next.inlineExpandOnPunctuation });
    choose(next);
    return dispatch(saveActivationConfig(next));
  };

  const hotkey = appUtils.replaceCtrlWithCommandOnMacOs(user?.hotkey ?? '');
  /** With the hotkey an ordinary word did no harm. Nothing when there is none. */
  const nameBareWords = async () => {
    const rows = await allCachedTriggers().catch(() => []);
    const words = rows.filter(({ prefix, key }) => !prefix && key).map(({ key }) => key);
    return words.slice(0, MOST_NAMED).join(', ') + (words.length > MOST_NAMED ? ' …' : '');
  };
  const changeMode = async (mode: ActivationMode) => {
    if (mode === activationMode && mode === stored.activationMode) return;
    track('activation_mode_changed', {
      from: activationMode,
      to: mode,
      source: 'dashboard',
      expandedBefore: Number(expansions) || 0,
    });
    // "Saved" would take the place of whatever is said before it.
    if (!(await change({ activationMode: mode }))) return;
    const words = mode === 'inline' ? await nameBareWords() : '';
    if (words) {
      dispatch(setSnackbarMessage(t('triggers.bareWordsFire', { words }), 'warning'));
      return;
    }
    if (realExpansionSeen()) return;
    const text = mode === 'hotkey' ? 'triggers.modeSwitchHowToHotkey' : 'triggers.modeSwitchHowToInline';
    dispatch(setSnackbarMessage(t(text, { hotkey }), 'info'));
  };

  const row = (name: TriggerSwitch) => ({
    active: shown[name],
    changeLabel: t('triggers.change'),
    onToggle: ({ target }: { target: { checked: boolean } }) => {
      choose({ [name]: target.checked });
      void dispatch(saveTriggerSwitch(name, target.checked, hasInputAccess));
    },
  });
  const pick = (component: typeof SnippetHotkeyPicker) => () =>
    void dispatch(toggleGlobalModal({ opened: true, component }));

  const inline = activationMode === 'inline' && !keyboard.inlineUnavailable;
  // While triggers fire as they are typed these two keys are left to other programs.
  const modeBadge = inline && {
    idle: true,
    badge: <TriggerBadge label={t('triggers.hotkeyModeOnly')} severity="info" />,
  };
  const title = (key: TextIn<'triggers'>) => t(`triggers.${key}`).replace(/\s*[:：]$/, '');
  return (
    <>
      <PageHeader title={t('nav.triggers')} />
      <Box sx={{ display: 'grid', gap: 3, maxWidth: 860, pb: 4 }}>
        <SettingsSection title={t('triggers.activationMode.title')}>
          <ActivationModeSwitch
            activation={activation}
            keyboard={keyboard}
            hotkeyParts={hotkey.split('+').filter(Boolean)}
            onMode={(mode) => void changeMode(mode)}
            onChange={(next) => void change(next)}
          />
        </SettingsSection>
        <SettingsSection title={t('triggers.shortcutsSectionTitle')} lead={t('triggers.sectionTitle')}>
          <TriggerCard
            {...row('resourceTrigger')}
            icon={<Bolt />}
            title={title('executeResource')}
            description={t('triggers.tooltipExecuteResource')}
            hotkey={user?.hotkey ?? ''}
            onChangeHotkey={pick(SnippetHotkeyPicker)}
            {...modeBadge}
          />
          <TriggerCard
            {...row('previewResourceTrigger')}
            icon={<VisibilityOutlined />}
            iconTone="success"
            title={title('previewResource')}
            description={t('triggers.tooltipPreviewResource')}
            hotkey={user?.previewHotkey ?? ''}
            onChangeHotkey={pick(PreviewHotkeyPicker)}
            {...modeBadge}
          />
          <TriggerCard
            {...row('aiEnhanceTrigger')}
            icon={<AutoFixHigh />}
            iconTone="purple"
            title={title('aiEnhance')}
            description={t('triggers.tooltipAiEnhance')}
            hotkey={appUtils.getEffectiveAiEnhanceHotkey(user?.aiEnhanceHotkey) ?? ''}
          />
          <TriggerCard
            {...row('aiSpeechTrigger')}
            icon={<MicNone />}
            iconTone="warning"
            title={title('aiSpeech')}
            description={t('triggers.tooltipAiSpeech')}
            hotkey={user?.whisperHotkey || pushToTalkChordLabel(windowBridge()?.platform)}
            {...(onWayland && !hasInputAccess && { hint: t('triggers.aiSpeechWaylandHint') })}
          />
        </SettingsSection>
        <SuggestionSettings
          source="triggers"
          title={t('triggers.aiTyping.title')}
          lead={inline ? t('triggers.aiTyping.intro') : undefined}
        />
        <DiagnosticsDialog source="triggers" />
      </Box>
    </>
  );
};

export default TriggersScreen;
