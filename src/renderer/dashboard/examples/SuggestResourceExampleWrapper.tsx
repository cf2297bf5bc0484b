import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { useDashboard } from '#renderer/dashboard/stores.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { goToFault } from '#renderer/ui/form/goToFault.ts';
import Loader from '#renderer/ui/Loader.tsx';
import { ExampleFields } from './ExampleFields.tsx';
import { addResourceExample, getResourceExamplesForCategory } from './exampleActions.ts';
import { emptyExample, exampleBody, exampleErrors } from './exampleDraft.ts';

export const SuggestResourceExampleWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const account = useShared((state) => state.usersReducer.user);
  const { resourceExampleCategories, resourceExampleCategoriesLoader } = useDashboard(
    (state) => state.resourceExamplesReducer,
  );
  const [draft, setDraft] = useState(() => emptyExample(account));
  const [tried, setTried] = useState(false);
  const [busy, setBusy] = useState(false);
  const [sent, setSent] = useState(0);
  useEffect(() => void dispatch(getResourceExamplesForCategory()), [dispatch]);

  const errors = exampleErrors(draft);
  const submit = async (form: HTMLElement) => {
    setTried(true);
    if (busy) return;
    if (Object.keys(errors).length) {
      goToFault(form);
      return;
    }
    setBusy(true);
    const body = exampleBody(draft, account);
    const reply = await dispatch(addResourceExample({ ...body, resourceCategory: body.categoryId }));
    setBusy(false);
    if (!reply) return;
    setTried(false);
    setSent((count) => count + 1);
    // The other editor keeps its text.
    setDraft(({ type, values }) => ({ ...emptyExample(account), type, values: { ...values, [type]: '' } }));
    dispatch(setSnackbarMessage(t('resourceCenter.exampleCreated'), 'success'));
  };

  if (resourceExampleCategoriesLoader && !resourceExampleCategories.length) return <Loader />;
  return (
    <Box
      component="form"
      noValidate
      className="SuggestResourceExampleWrapper"
      onSubmit={(event) => {
        event.preventDefault();
        void submit(event.currentTarget);
      }}
      sx={{ display: 'grid', gap: 2, maxWidth: 980 }}
    >
      <Typography component="h2" color="textSecondary">
        {t('resourceCenter.suggestFormTitle')}
      </Typography>
      {/* After each example a new form, in which nobody has left a field yet. */}
      <ExampleFields
        key={sent}
        draft={draft}
        onChange={(change) => setDraft((before) => ({ ...before, ...change }))}
        errors={errors}
        tried={tried}
      />
      <Box sx={{ display: 'flex', justifyContent: 'flex-end' }}>
        <AppButton type="submit" className="main-btn-primary" busy={busy}>
          {t('resourceCenter.suggestTitle')}
        </AppButton>
      </Box>
    </Box>
  );
};
