import RestoreOutlined from '@mui/icons-material/RestoreOutlined';
import { useCallback, useEffect, useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { countKept, returnKept } from '#renderer/foundation/sync/lostSnippets.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { NoticeStrip } from '#renderer/ui/NoticeStrip.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';

/** What the server has lost and this computer still has goes back by itself, or when the user says so. */
export const KeptSnippets = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { email } = useShared((state) => state.usersReducer.user) ?? {};
  const [count, setCount] = useState(0);
  const [busy, setBusy] = useState(false);
  const [serviceIsOwn, setServiceIsOwn] = useState(false);
  const [confirm, dialog] = useConfirm();

  const putBack = useCallback(
    async (address: string) => {
      setBusy(true);
      const returned = await returnKept(address).catch(() => 0);
      const left = await countKept(address);
      setCount(left);
      // Some may have been refused.
      if (left) dispatch(setSnackbarMessage(t('keptSnippets.failed'), 'error'));
      else if (returned)
        dispatch(setSnackbarMessage(t('keptSnippets.returned', { count: returned }), 'success'));
      setBusy(false);
    },
    [dispatch, t],
  );

  useEffect(() => {
    if (!email) return undefined;
    let tried = false;
    const look = async () => {
      const kept = await countKept(email);
      setCount(kept);
      if (!kept) tried = false;
      // It has no other users, who might have deleted on purpose what one computer still has.
      const isOwn = Boolean(await ask('isServiceOwn', undefined, false));
      setServiceIsOwn(isOwn);
      if (!kept || !isOwn || tried) return;
      tried = true;
      await putBack(email);
    };
    void look();
    // A sync finds out what the server has lost.
    return resourceSyncService.subscribeLibrary(() => void look());
  }, [email, putBack]);

  if (!email || !count || (serviceIsOwn && busy)) return null;
  const forget = () =>
    confirm({
      title: t('manageResources.permanentDeleteMultipleConfirm', { count }),
      run: async () => {
        await ask('dropKeptSnippets', { email });
        setCount(0);
      },
    });
  return (
    <NoticeStrip
      icon={<RestoreOutlined />}
      title={t('keptSnippets.title')}
      actions={
        <>
          <AppButton className="main-btn-secondary" busy={busy} onClick={forget}>
            {t('keptSnippets.delete')}
          </AppButton>
          <AppButton className="main-btn-primary" busy={busy} onClick={() => void putBack(email)}>
            {t('keptSnippets.putBack')}
          </AppButton>
        </>
      }
    >
      {t('keptSnippets.body', { count })}
      {dialog}
    </NoticeStrip>
  );
};
