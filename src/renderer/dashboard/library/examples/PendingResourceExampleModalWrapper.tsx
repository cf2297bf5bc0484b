/** A suggested example: to change while it is pending, to send again when it was declined, to read once accepted. */
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { editResourceExample } from '#renderer/dashboard/data/exampleActions.ts';
import { type ResourceExample, STATUS_TEXTS } from '#renderer/dashboard/data/exampleRecords.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { NewerFields } from '#renderer/ui/form/NewerNotice.tsx';
import { useVersion } from '#renderer/ui/form/useVersion.ts';
import Loader from '#renderer/ui/Loader.tsx';
import { useCloseDialog, useLeaveDialog } from '#renderer/ui/useCloseDialog.ts';
import { changesBetween } from '#shared/changesBetween.ts';
import { ExampleFields } from './ExampleFields.tsx';
import { draftOfExample, exampleFields, readableExample } from './exampleDraft.ts';
import { useExampleForm } from './useExampleForm.ts';

const TITLES = {
  pending: 'pendingExampleTitle',
  declined: 'declinedExampleTitle',
  active: 'activeExampleTitle',
} as const;

interface Data {
  example: ResourceExample;
  onSaved(): void;
}

const Form = ({ example, onSaved }: Data) => {
  const { t, colon } = useLocale();
  const dispatch = useAppDispatch();
  const account = useShared((state) => state.usersReducer.user);
  const close = useCloseDialog();
  const leave = useLeaveDialog();
  const { status } = example;
  const isActive = status === 'active';
  const sendLabel = t(`resourceCenter.${status === 'declined' ? 'retrySnippet' : 'editPendingResource'}`);
  const version = useVersion(example);
  const { busy, isLoading, form, fields } = useExampleForm(
    () => draftOfExample(example, account),
    sendLabel,
    async (draft) => {
      const before = exampleFields(draftOfExample(example, account));
      const changes = changesBetween(before, exampleFields(draft));
      const reply = await version.save((seen) =>
        dispatch(editResourceExample(example.id, { ...changes, ...seen })),
      );
      if (!reply) return false;
      dispatch(setSnackbarMessage(t('resourceCenter.snippetExampleSubmitted'), 'success'));
      onSaved();
      close();
      return true;
    },
  );

  return (
    <form noValidate className="PendingResourceExampleModalWrapper" {...form}>
      <DialogFrame
        title={t(`resourceCenter.${TITLES[status] ?? 'exampleTitle'}`)}
        closeLabel={t('resourceCenter.closePendingExampleModalAria')}
        width={980}
        actions={
          !isActive && (
            <>
              <AppButton className="main-btn-secondary" onClick={leave}>
                {t('common.close')}
              </AppButton>
              <AppButton type="submit" className="main-btn-primary" busy={busy}>
                {sendLabel}
              </AppButton>
            </>
          )
        }
      >
        {isLoading ? (
          <Loader />
        ) : (
          <>
            {status === 'declined' && (
              <Box sx={{ mb: 2 }}>
                <Typography>{t('company.columnStatus') + colon + t(STATUS_TEXTS[status])}</Typography>
                <Typography dir="auto">
                  {t('resourceCenter.declinedReason') +
                    colon +
                    (example.reason || t('resourceCenter.noReason'))}
                </Typography>
              </Box>
            )}
            {version.newer && (
              <NewerFields
                newer={readableExample(version.newer)}
                values={readableExample(exampleFields(fields.draft))}
              />
            )}
            <ExampleFields {...fields} disabled={isActive} takesFocus />
          </>
        )}
      </DialogFrame>
    </form>
  );
};

export const PendingResourceExampleModalWrapper = () => {
  const data = useShared((state) => state.modalReducer.data) as Partial<Data> | undefined;
  return data?.example && data.onSaved ? <Form example={data.example} onSaved={data.onSaved} /> : null;
};
