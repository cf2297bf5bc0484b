import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { addResourceExample } from '#renderer/dashboard/data/exampleActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { ExampleFields } from './ExampleFields.tsx';
import { emptyExample, exampleBody } from './exampleDraft.ts';
import { useExampleForm } from './useExampleForm.ts';

export const SuggestResourceExampleWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const account = useShared((state) => state.usersReducer.user);
  const [sent, setSent] = useState(0);
  const { setDraft, busy, isLoading, form, fields } = useExampleForm(
    () => emptyExample(account),
    t('resourceCenter.suggestTitle'),
    async (draft) => {
      const body = exampleBody(draft, account);
      const reply = await dispatch(addResourceExample({ ...body, resourceCategory: body.categoryId }));
      if (!reply) return false;
      setSent((count) => count + 1);
      // The other editor keeps its text.
      setDraft(({ type, values }) => ({ ...emptyExample(account), type, values: { ...values, [type]: '' } }));
      dispatch(setSnackbarMessage(t('resourceCenter.exampleCreated'), 'success'));
      return true;
    },
  );

  if (isLoading) return <Loader />;
  return (
    <Box
      component="form"
      noValidate
      className="SuggestResourceExampleWrapper"
      {...form}
      sx={{ display: 'grid', gap: 2, maxWidth: 980 }}
    >
      <Typography component="h2" color="textSecondary">
        {t('resourceCenter.suggestFormTitle')}
      </Typography>
      {/* After each example a new form, in which nobody has left a field yet. */}
      <ExampleFields key={sent} {...fields} />
      <Box sx={{ display: 'flex', justifyContent: 'flex-end' }}>
        <AppButton type="submit" className="main-btn-primary" busy={busy}>
          {t('resourceCenter.suggestTitle')}
        </AppButton>
      </Box>
    </Box>
  );
};
