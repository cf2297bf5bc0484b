import Apple from '@mui/icons-material/Apple';
import Computer from '@mui/icons-material/Computer';
import PhoneIphone from '@mui/icons-material/PhoneIphone';
import Terminal from '@mui/icons-material/Terminal';
import Window from '@mui/icons-material/Window';
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import Typography from '@mui/material/Typography';
import { useCallback, useEffect, useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { asFailure, HTTP_CODES } from '#renderer/foundation/requestPolicy.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { ConfirmDialog } from '#renderer/ui/ConfirmDialog.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import type { TextIn } from '#shared/translationTable.ts';
import {
  type DeviceSession,
  dateText,
  listSessions,
  revokeOtherSessions,
  revokeSession,
  type SessionList,
  systemOf,
} from './deviceSessions.ts';

const SYSTEM_ICONS = { Windows: Window, macOS: Apple, Linux: Terminal };
const iconOf = ({ surface, platform }: DeviceSession) => {
  const system = systemOf(platform);
  if (surface === 'mobile') return PhoneIphone;
  return system ? SYSTEM_ICONS[system] : Computer;
};

type Status = 'loading' | 'ready' | 'failed' | 'unavailable';

/** Every sign-in of the account, and the way to end those on other devices. */
export const ConnectedDevices = () => {
  const { locale, t } = useLocale();
  const dispatch = useAppDispatch();
  const [status, setStatus] = useState<Status>('loading');
  const [{ current, sessions }, setList] = useState<SessionList>({ current: null, sessions: [] });
  const td = (key: TextIn<'profile.devices'>, values?: object) => t(`profile.devices.${key}`, { ...values });

  const load = useCallback(async () => {
    setStatus((before) => (before === 'ready' ? before : 'loading'));
    try {
      setList(await listSessions());
      setStatus('ready');
    } catch (error) {
      setStatus(asFailure(error).response?.status === HTTP_CODES.NOT_FOUND ? 'unavailable' : 'failed');
    }
  }, []);
  useEffect(() => void load(), [load]);

  const end = async (revoke: () => Promise<unknown>, done: string) => {
    const isDone = await revoke().then(
      (answer) => answer !== false,
      () => false,
    );
    dispatch(isDone ? setSnackbarMessage(done, 'success') : setSnackbarMessage(td('actionFailed'), 'error'));
    await load();
  };

  if (status === 'unavailable') return null;
  const isCurrent = ({ id }: DeviceSession) => current !== null && String(id) === current;
  const nameOf = ({ deviceName, surface }: DeviceSession) =>
    deviceName || td(surface === 'mobile' ? 'phone' : 'unknownDevice');
  const detailsOf = ({ surface, platform, appVersion, lastUsedAt }: DeviceSession) => {
    const when = dateText(lastUsedAt, locale);
    return [
      surface !== 'mobile' && systemOf(platform),
      appVersion && td('version', { version: appVersion }),
      when && td('lastActive', { when }),
    ]
      .filter(Boolean)
      .join(' · ');
  };

  return (
    <SettingsSection title={td('title')} lead={td('help')}>
      {status === 'loading' && (
        <Typography role="status" color="textSecondary" sx={{ py: 1.5 }}>
          …
        </Typography>
      )}
      {status === 'failed' && (
        <Box role="alert" sx={{ display: 'flex', alignItems: 'center', gap: 2, py: 1.5 }}>
          <Typography sx={{ flex: 1 }}>{td('loadFailed')}</Typography>
          <AppButton className="main-btn-secondary" onClick={() => void load()}>
            {td('retry')}
          </AppButton>
        </Box>
      )}
      {status === 'ready' && (
        <Box component="ul" sx={{ m: 0, p: 0, listStyle: 'none' }}>
          {sessions.map((session) => {
            const Icon = iconOf(session);
            const since = dateText(session.createdAt, locale);
            const name = nameOf(session);
            return (
              <Box
                key={session.id}
                component="li"
                aria-current={isCurrent(session) || undefined}
                sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 2, py: 1.5 }}
              >
                <Icon aria-hidden color={isCurrent(session) ? 'primary' : 'disabled'} />
                <Box sx={{ flex: '1 1 220px', minWidth: 0 }}>
                  <Typography component="div" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
                    {name}
                    {isCurrent(session) && <Chip size="small" color="primary" label={td('thisDevice')} />}
                  </Typography>
                  <Typography component="div" variant="caption" color="textSecondary">
                    {detailsOf(session)}
                    {since && <div>{td('signedInSince', { when: since })}</div>}
                  </Typography>
                </Box>
                {!isCurrent(session) && (
                  <ConfirmDialog
                    title={td('signOutConfirmTitle', { name })}
                    content={td('signOutConfirmBody')}
                    execute={() => end(() => revokeSession(session.id), td('signedOut', { name }))}
                  >
                    <AppButton className="main-btn-secondary" aria-label={`${td('signOut')}: ${name}`}>
                      {td('signOut')}
                    </AppButton>
                  </ConfirmDialog>
                )}
              </Box>
            );
          })}
        </Box>
      )}
      {status === 'ready' && current !== null && sessions.some((session) => !isCurrent(session)) && (
        <Box sx={{ py: 1.5 }}>
          <ConfirmDialog
            title={td('signOutOthersConfirmTitle')}
            content={td('signOutOthersConfirmBody')}
            execute={() => end(revokeOtherSessions, td('othersSignedOut'))}
          >
            <AppButton className="main-btn-error">{td('signOutOthers')}</AppButton>
          </ConfirmDialog>
        </Box>
      )}
    </SettingsSection>
  );
};
