/** Chooses the snippet or the preview hotkey among those that the service offers. */
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Chip from '@mui/material/Chip';
import Typography from '@mui/material/Typography';
import { useEffect, useRef, useState } from 'react';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { getUser, updateUserProperty } from '#renderer/foundation/actions/authActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { HotkeyDisplay } from '#renderer/ui/HotkeyDisplay.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { useCloseDialog } from '#renderer/ui/useCloseDialog.ts';
import { isSameHotkey } from '#shared/accelerator.ts';
import {
  filterUnusable,
  filterWaylandLeakyHotkeys,
  filterWin32AltGrHazards,
  isWaylandDisplayServer,
  useDisplayServer,
  useWaylandBareHotkeyHint,
} from './hotkeyHazards.ts';

const KINDS = {
  hotkey: {
    type: 'hotkey',
    other: 'previewHotkey',
    title: 'manageResourceActiveHotkey',
    close: 'closeHotkeyModalAria',
    usedByOther: 'alreadyUsedAsPreview',
    saved: 'hotkeyUpdatedSuccess',
  },
  previewHotkey: {
    type: 'preview-resource-hotkey',
    other: 'hotkey',
    title: 'managePreviewResourcesHotkeys',
    close: 'closePreviewHotkeyModalAria',
    usedByOther: 'alreadyUsedAsResource',
    saved: 'previewHotkeyUpdatedSuccess',
  },
} as const;

const QUICK_ACCESS = 'Alt+C';

const HotkeyPicker = ({ field }: { field: keyof typeof KINDS }) => {
  const kind = KINDS[field];
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const { triggers, triggersLoader } = useShared((state) => state.generalReducer);
  const saved = user?.[field] ?? '';
  const [chosen, setChosen] = useState<string | null>(null);
  const selected = chosen ?? saved;
  const [saving, setSaving] = useState(false);
  const [search, setSearch] = useState('');
  const searchField = useRef<HTMLInputElement>(null);
  const onWayland = isWaylandDisplayServer(useDisplayServer());
  const hint = useWaylandBareHotkeyHint(selected);

  useEffect(() => {
    const query = { type: kind.type, pageSize: '-1', orderBy: 'name', orderDirection: 'asc' };
    void dispatch(appActions.getTriggers(query));
  }, [dispatch, kind.type]);
  useEffect(() => {
    if (!triggersLoader) searchField.current?.focus();
  }, [triggersLoader]);

  const safe =
    filterWaylandLeakyHotkeys(
      filterWin32AltGrHazards(filterUnusable(triggers, saved), saved),
      saved,
      onWayland,
    ) ?? [];
  const shown = safe
    .map((choice) => ({ ...choice, name: appUtils.replaceAllMacCommandsForTrigger(choice.name) }))
    .filter(({ name }) => name.toLowerCase().includes(search.toLowerCase()))
    // F2 before F10.
    .sort((one, other) => one.name.localeCompare(other.name, 'en', { numeric: true }));

  /** Why a choice can't be taken. */
  const takenBy = (hotkey: string): string | null => {
    if (isSameHotkey(hotkey, user?.[kind.other])) return t(`triggers.${kind.usedByOther}`);
    if (isSameHotkey(hotkey, QUICK_ACCESS)) return t('triggers.alreadyUsedAsQuickAccess');
    if (isSameHotkey(hotkey, appUtils.getEffectiveAiEnhanceHotkey(user?.aiEnhanceHotkey)))
      return t('triggers.alreadyUsedAsAiEnhance');
    return null;
  };

  const close = useCloseDialog();
  const save = async () => {
    if (!user?.id || saving) return;
    setSaving(true);
    try {
      const reply = await dispatch(updateUserProperty(user.id, { [field]: selected }));
      if (reply?.status !== 200) throw new Error('not saved');
      const reload = dispatch(getUser(user.id));
      dispatch(setSnackbarMessage(t(`triggers.${kind.saved}`), 'success'));
      // The new hotkey reaches the main process with the account.
      await reload.catch((error: unknown) => console.warn('[triggers] account not read again', error));
      close();
    } catch (error) {
      console.warn('[triggers] hotkey not saved', error);
      dispatch(setSnackbarMessage(t('triggers.errorUpdatingTrigger'), 'error'));
    }
    setSaving(false);
  };

  return (
    <DialogFrame
      title={t(`triggers.${kind.title}`)}
      lead={t('triggers.selectAndSaveHint')}
      closeLabel={t(`triggers.${kind.close}`)}
      width={560}
      actions={
        shown.length > 0 && (
          <>
            <AppButton className="main-btn-secondary" onClick={close}>
              {t('common.close')}
            </AppButton>
            <AppButton className="main-btn-primary" busy={saving} onClick={() => void save()}>
              {t('common.save')}
            </AppButton>
          </>
        )
      }
    >
      {triggersLoader ? (
        <Loader />
      ) : (
        <Box sx={{ display: 'grid', gap: 1.5 }}>
          <SearchField
            value={search}
            onSearch={setSearch}
            label={t('triggers.searchTriggerOrKeys')}
            inputRef={searchField}
          />
          {hint && <Alert severity="warning">{hint}</Alert>}
          {onWayland && <Typography color="textSecondary">{t('triggers.waylandHotkeyListNote')}</Typography>}
          {shown.length === 0 && <Typography>{t('triggers.noTriggersAvailable')}</Typography>}
          <Box role="radiogroup" aria-label={t(`triggers.${kind.title}`)} sx={{ display: 'grid', gap: 0.75 }}>
            {shown.map(({ id, name, hotkey }) => {
              const reason = takenBy(hotkey);
              const isSelected = isSameHotkey(hotkey, selected);
              return (
                <ButtonBase
                  key={id}
                  role="radio"
                  aria-checked={isSelected}
                  disabled={reason !== null}
                  onClick={() => setChosen(hotkey)}
                  sx={{
                    justifyContent: 'flex-start',
                    gap: 1.5,
                    minHeight: 44,
                    px: 2,
                    border: 1,
                    borderColor: isSelected ? 'primary.main' : 'divider',
                    borderRadius: '12px',
                    bgcolor: isSelected ? 'action.selected' : undefined,
                    opacity: reason ? 0.55 : 1,
                    '&:hover': { bgcolor: 'action.hover' },
                  }}
                >
                  <HotkeyDisplay hotkey={name} />
                  {isSameHotkey(hotkey, saved) && (
                    <Chip size="small" color="primary" label={t('triggers.enabled')} />
                  )}
                  {reason && <Typography variant="caption">{reason}</Typography>}
                </ButtonBase>
              );
            })}
          </Box>
        </Box>
      )}
    </DialogFrame>
  );
};

export const SnippetHotkeyPicker = () => <HotkeyPicker field="hotkey" />;
export const PreviewHotkeyPicker = () => <HotkeyPicker field="previewHotkey" />;
