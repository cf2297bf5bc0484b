import { type FormEvent, useEffect, useState } from 'react';
import { getResourceExamplesForCategory } from '#renderer/dashboard/data/exampleActions.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { goToFault } from '#renderer/ui/form/goToFault.ts';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { isSame } from '#shared/changesBetween.ts';
import { type ExampleDraft, exampleErrors, exampleFields } from './exampleDraft.ts';

/** An example that is being written; `send` gets it once it is whole. */
export const useExampleForm = (
  first: () => ExampleDraft,
  saveLabel: string,
  send: (draft: ExampleDraft) => Promise<boolean>,
) => {
  const dispatch = useAppDispatch();
  const { resourceExampleCategories, resourceExampleCategoriesLoader } = useDashboard(
    (state) => state.resourceExamplesReducer,
  );
  const [draft, setDraft] = useState(first);
  const [before] = useState(draft);
  const guard = useLeaveGuard(!isSame(exampleFields(draft), exampleFields({ ...before, type: draft.type })), {
    saveLabel,
  });
  const [tried, setTried] = useState(false);
  const [busy, setBusy] = useState(false);
  useEffect(() => void dispatch(getResourceExamplesForCategory()), [dispatch]);

  const errors = exampleErrors(draft);
  const submit = async (event: FormEvent<HTMLElement>) => {
    event.preventDefault();
    if (busy) return false;
    const isFaulty = Object.keys(errors).length > 0;
    setTried(isFaulty);
    if (isFaulty) {
      goToFault(event.currentTarget);
      return false;
    }
    setBusy(true);
    const isSent = await send(draft);
    setBusy(false);
    return isSent;
  };

  return {
    setDraft,
    busy,
    isLoading: resourceExampleCategoriesLoader && !resourceExampleCategories.length,
    /** For the form's element. */
    form: guard.form(submit),
    fields: {
      draft,
      onChange: (change: Partial<ExampleDraft>) => setDraft((before) => ({ ...before, ...change })),
      errors,
      tried,
    },
  };
};
