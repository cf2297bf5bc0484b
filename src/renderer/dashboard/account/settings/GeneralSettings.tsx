import { useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { authService } from '#renderer/foundation/authService.ts';
import { ask, windowBridge } from '#renderer/foundation/bridge.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { SettingsRow, SwitchRow } from '#renderer/ui/form/SettingsRow.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import { noteStartupFlagApplied } from '../session/launchAtLogin.ts';
import { CardColumns } from './CardColumns.tsx';
import { EditorSettings } from './EditorSettings.tsx';
import { LanguageField } from './LanguageField.tsx';
import { ThemeTiles } from './ThemeTiles.tsx';
import { UsageDataSwitch } from './UsageDataSwitch.tsx';
import { useSaveSetting } from './useSaveSetting.ts';

const CloseButtonSwitch = () => {
  const t = useTranslate();
  const [quits, setQuits] = useState<boolean>();
  useEffect(() => void ask('readCloseButtonQuits').then((answer) => setQuits(answer === true)), []);
  return (
    <SwitchRow
      label={t('profile.closeButtonQuits')}
      help={t('profile.closeButtonQuitsTooltip')}
      checked={quits === true}
      disabled={quits === undefined}
      onChange={(on) => {
        setQuits(on);
        void ask('writeCloseButtonQuits', on);
      }}
    />
  );
};

/** What the program looks like, when it starts, and what it says. */
export const GeneralSettings = () => {
  const t = useTranslate();
  const navigate = useNavigate();
  const save = useSaveSetting();
  const user = useShared((state) => state.usersReducer.user);
  const reminders = user?.triggersState;

  const startAtLogin = async (on: boolean) => {
    if (!(await save({ appStartupOnLaunch: on }))) return;
    authService.setLocalStorageItem('appStartupOnLaunch', on);
    await ask('setLaunchAtStartup', on);
    noteStartupFlagApplied(on);
  };

  return (
    <CardColumns
      left={
        <SettingsSection title={t('profile.groups.basics')}>
          <LanguageField />
          <ThemeTiles />
          <SwitchRow
            label={t('profile.startOnLaunch')}
            help={t('profile.startOnLaunchTooltip')}
            checked={user?.appStartupOnLaunch === true}
            onChange={startAtLogin}
          />
          {windowBridge()?.isMacOs !== true && <CloseButtonSwitch />}
          <SwitchRow
            label={t('profile.playSound')}
            help={t('profile.playSoundTooltip')}
            checked={user?.playSound !== false}
            onChange={(playSound) => save({ playSound })}
          />
          <SwitchRow
            label={t('profile.showNotificationsWhenResourceExecuted')}
            help={t('profile.notificationsTooltip')}
            checked={user?.enableNotifications === true}
            onChange={async (enableNotifications) => {
              if (await save({ enableNotifications }))
                authService.setLocalStorageItem('enableNotifications', enableNotifications);
            }}
          />
        </SettingsSection>
      }
      right={
        <>
          <SettingsSection title={t('triggers.shortcutsSectionTitle')}>
            <SettingsRow label={t('profile.shortcutsHelp')}>
              {() => (
                <AppButton className="main-btn-secondary" onClick={() => void navigate('/triggers')}>
                  {t('nav.triggers')}
                </AppButton>
              )}
            </SettingsRow>
          </SettingsSection>
          <SettingsSection title={t('profile.groups.reminders')}>
            <SwitchRow
              label={t('offReminder.setting')}
              help={t('offReminder.settingTooltip')}
              checked={reminders?.offReminder !== false}
              onChange={(offReminder) => save({ triggersState: { offReminder } })}
            />
            {windowBridge()?.platform === 'win32' && (
              <SwitchRow
                label={t('elevatedTarget.setting')}
                help={t('elevatedTarget.settingTooltip')}
                checked={reminders?.elevatedWarning !== false}
                onChange={(elevatedWarning) => save({ triggersState: { elevatedWarning } })}
              />
            )}
          </SettingsSection>
          <EditorSettings />
          <SettingsSection title={t('profile.groups.privacyEmails')}>
            <UsageDataSwitch />
            <SwitchRow
              label={t('profile.subscribeNews')}
              help={t('profile.subscribeNewsTooltip')}
              checked={user?.emailSubscribe === true}
              onChange={(emailSubscribe) => save({ emailSubscribe })}
            />
          </SettingsSection>
        </>
      }
    />
  );
};
