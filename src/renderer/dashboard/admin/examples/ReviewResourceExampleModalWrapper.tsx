import Box from '@mui/material/Box';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { adminDeleteResourceExample, adminEditResource } from '#renderer/dashboard/data/adminActions.ts';
import { getResourceExamplesForCategory } from '#renderer/dashboard/data/exampleActions.ts';
import type { ResourceExample } from '#renderer/dashboard/data/exampleRecords.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { ExampleFields } from '#renderer/dashboard/library/examples/ExampleFields.tsx';
import {
  draftOfExample,
  exampleErrors,
  exampleFields,
  readableExample,
} from '#renderer/dashboard/library/examples/exampleDraft.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { NewerFields } from '#renderer/ui/form/NewerNotice.tsx';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { useVersion } from '#renderer/ui/form/useVersion.ts';
import { formatDateTime } from '#renderer/ui/formatDateTime.ts';
import Loader from '#renderer/ui/Loader.tsx';
import { useCloseDialog, useLeaveDialog } from '#renderer/ui/useCloseDialog.ts';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { changesBetween, isSame } from '#shared/changesBetween.ts';
import type { TextKey } from '#shared/translationTable.ts';

const texts = 'adminDashboard.resourceExamples';

export interface ReviewData {
  example: ResourceExample;
  onDone(): void;
}

/** The example keeps its own code settings, and doesn't take those of whoever reads it. */
const draftOf = (example: ResourceExample) => {
  const { theme, language, tabSize } = example;
  const codeEditorSettings = {
    ...(theme && { theme }),
    ...(language && { language }),
    ...(tabSize && { tabSize }),
  };
  return draftOfExample(example, { codeEditorSettings });
};

const Review = ({ example, onDone }: ReviewData) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const close = useCloseDialog();
  const leave = useLeaveDialog();
  const [ask, dialog] = useConfirm();
  const isLoading = useDashboard(
    ({ resourceExamplesReducer: { resourceExampleCategoriesLoader, resourceExampleCategories } }) =>
      resourceExampleCategoriesLoader && !resourceExampleCategories.length,
  );
  const [draft, setDraft] = useState(() => draftOf(example));
  const version = useVersion(example);
  const [tried, setTried] = useState(false);
  const [declining, setDeclining] = useState(false);
  const [reason, setReason] = useState('');
  useEffect(() => void dispatch(getResourceExamplesForCategory()), [dispatch]);
  const isWriting = reason !== '' || !isSame(exampleFields(draft), exampleFields(draftOf(example)));
  // It can be accepted, declined or only changed.
  useLeaveGuard(isWriting, { save: undefined });

  const errors = exampleErrors(draft);
  const act = (title: string, run: () => Promise<unknown>, done: TextKey) =>
    ask({
      title,
      run,
      after: () => {
        onDone();
        dispatch(setSnackbarMessage(t(done), 'success'));
        close();
      },
    });
  const save = (title: string, decision: Partial<ResourceExample>, done: TextKey) => {
    setTried(true);
    if (Object.keys(errors).length) return;
    // What is accepted is what stands here, also after somebody else has changed it.
    const before = exampleFields(draftOf(version.newer ?? example));
    const body = { ...changesBetween(before, exampleFields(draft)), ...decision };
    act(
      title,
      () => version.save((seen) => dispatch(adminEditResource(example.id, { ...body, ...seen }))),
      done,
    );
  };

  return (
    <DialogFrame
      title={t(`${texts}.reviewTitle`)}
      closeLabel={t(`${texts}.closeReviewModalAria`)}
      width={980}
      actions={
        <>
          <AppButton
            className="main-btn-error"
            onClick={() =>
              act(
                `⛔️ ${t(`${texts}.deleteExampleConfirm`)}`,
                () => dispatch(adminDeleteResourceExample(example.id)),
                `${texts}.snippetExampleDeleted`,
              )
            }
          >
            {t('common.delete')}
          </AppButton>
          <AppButton className="main-btn-secondary" onClick={() => setDeclining(!declining)}>
            {t(`${texts}.${declining ? 'cancelDeclineBlock' : 'openDeclineBlock'}`)}
          </AppButton>
          <Box sx={{ flex: 1 }} />
          <AppButton className="main-btn-secondary" onClick={leave}>
            {t('common.close')}
          </AppButton>
          <AppButton
            className="main-btn-secondary"
            onClick={() =>
              save(`ℹ️ ${t(`${texts}.editExampleConfirm`)}`, {}, 'manageResources.resourceUpdated')
            }
          >
            {t('common.edit')}
          </AppButton>
          <AppButton
            className="main-btn-primary"
            onClick={() =>
              save(
                `ℹ️ ${t(`${texts}.approveExampleConfirm`)}`,
                { status: 'active', reason: null },
                `${texts}.snippetApproved`,
              )
            }
          >
            {t(`${texts}.approve`)}
          </AppButton>
        </>
      }
    >
      {version.newer && (
        <NewerFields newer={readableExample(version.newer)} values={readableExample(exampleFields(draft))} />
      )}
      {isLoading ? (
        <Loader />
      ) : (
        <ExampleFields
          draft={draft}
          onChange={(change) => setDraft((before) => ({ ...before, ...change }))}
          errors={errors}
          tried={tried}
        />
      )}
      <Typography component="div" color="textSecondary" sx={{ mt: 2 }}>
        <div>
          {t(`${texts}.type`)} {example.category || t(`${texts}.unknown`)}
        </div>
        <div>
          {t(`${texts}.status`)} {t(`${texts}.${example.status ?? 'unknown'}`)}
        </div>
        <div>
          {t(`${texts}.creationDate`)} {formatDateTime(example.createdAt)}
        </div>
      </Typography>
      {declining && (
        <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'end', gap: 1.5, mt: 2 }}>
          <TextField
            id="decline-reason"
            label={t(`${texts}.reason`)}
            value={reason}
            autoFocus
            onChange={({ target }) => setReason(target.value)}
            sx={{ flex: '1 1 260px' }}
            slotProps={{ htmlInput: { dir: 'auto', maxLength: 1000 } }}
          />
          <AppButton
            className="main-btn-error"
            onClick={() =>
              save(
                `⚠️ ${t(`${texts}.declineExampleConfirm`)}`,
                { status: 'declined', reason: reason.trim() || 'N/A' },
                `${texts}.snippetDeclined`,
              )
            }
          >
            {t(`${texts}.decline`)}
          </AppButton>
        </Box>
      )}
      {dialog}
    </DialogFrame>
  );
};

export const ReviewResourceExampleModalWrapper = () => {
  const data = useShared((state) => state.modalReducer.data) as Partial<ReviewData> | undefined;
  return data?.example && data.onDone ? <Review example={data.example} onDone={data.onDone} /> : null;
};
