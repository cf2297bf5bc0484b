import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import { z } from 'zod';
import { adminAddTrigger, adminEditTriggers } from '#renderer/dashboard/data/adminActions.ts';
import type { AdminTrigger, TriggerBody } from '#renderer/dashboard/data/adminRecords.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FormDialog } from '#renderer/ui/form/FormDialog.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { NewerFields } from '#renderer/ui/form/NewerNotice.tsx';
import { SwitchRow } from '#renderer/ui/form/SettingsRow.tsx';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useVersion } from '#renderer/ui/form/useVersion.ts';

export interface TriggerFormData {
  reload(): unknown;
  /** The hotkey choice that is changed; left out, a new one is made. */
  triggerToEdit?: AdminTrigger;
}

const triggerForm = z.object({
  type: z.enum(['hotkey', 'preview-resource-hotkey']),
  name: z.string().min(1, says('adminDashboard.adminTriggers.nameRequired')),
  hotkey: z.string().min(1, says('adminDashboard.adminTriggers.hotkeyRequired')),
  recommended: z.boolean(),
});

const NEW: TriggerBody = { type: 'hotkey', name: '', hotkey: '', recommended: false };

const TriggerForm = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const data = useShared((state) => state.modalReducer.data) as unknown as TriggerFormData;
  const { triggerToEdit: edited, reload } = data;
  const { type, name, hotkey, recommended } = edited ?? NEW;
  const { field, values, change, submit, isDirty } = useFields(triggerForm, {
    type,
    name,
    hotkey,
    recommended,
  });
  const version = useVersion(edited);
  const title = t(`adminDashboard.adminTriggers.${edited ? 'editTrigger' : 'createTrigger'}`);
  const close = edited ? 'closeEditTriggerModal' : 'closeCreateTriggerModal';
  return (
    <FormDialog
      title={title}
      closeLabel={t(`adminDashboard.adminTriggers.${close}`)}
      cancelLabel={t('common.close')}
      submitLabel={title}
      firstField="name"
      isDirty={isDirty}
      onSubmit={submit(async (body, changes) => {
        const reply = await (edited
          ? version.save((seen) => dispatch(adminEditTriggers(edited.id, { ...changes, ...seen })))
          : dispatch(adminAddTrigger(body)));
        if (reply) reload();
        return reply;
      })}
    >
      {version.newer && <NewerFields newer={version.newer} values={values} />}
      <Box sx={{ display: 'grid', gap: 2 }}>
        <FormField {...field('type')} select label={t('adminDashboard.adminTriggers.type')}>
          <MenuItem value="hotkey">{t('adminDashboard.adminTriggers.hotkey')}</MenuItem>
          <MenuItem value="preview-resource-hotkey">
            {t('adminDashboard.adminTriggers.previewResourceHotkey')}
          </MenuItem>
        </FormField>
        <FormField
          {...field('name')}
          label={t('adminDashboard.adminTriggers.name')}
          placeholder={t('adminDashboard.adminTriggers.enterName')}
        />
        <FormField
          {...field('hotkey')}
          label={t('adminDashboard.adminTriggers.hotkey')}
          placeholder={t('adminDashboard.adminTriggers.enterHotkey')}
        />
      </Box>
      <SwitchRow
        label={t('adminDashboard.adminTriggers.recommended')}
        checked={values.recommended}
        onChange={(on) => change({ recommended: on })}
      />
    </FormDialog>
  );
};

export default TriggerForm;
