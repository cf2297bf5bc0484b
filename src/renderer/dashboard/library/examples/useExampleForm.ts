import { type FormEvent, useEffect, useState } from 'react';
import { getResourceExamplesForCategory } from '#renderer/dashboard/data/exampleActions.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { goToFault } from '#renderer/ui/form/goToFault.ts';
import { type ExampleDraft, exampleErrors } from './exampleDraft.ts';

/** An example that is being written; `send` gets it once it is whole. */
export const useExampleForm = (first: () => ExampleDraft, send: (draft: ExampleDraft) => Promise<void>) => {
  const dispatch = useAppDispatch();
  const { resourceExampleCategories, resourceExampleCategoriesLoader } = useDashboard(
    (state) => state.resourceExamplesReducer,
  );
  const [draft, setDraft] = useState(first);
  const [tried, setTried] = useState(false);
  const [busy, setBusy] = useState(false);
  useEffect(() => void dispatch(getResourceExamplesForCategory()), [dispatch]);

  const errors = exampleErrors(draft);
  const submit = async (form: HTMLElement) => {
    if (busy) return;
    const isFaulty = Object.keys(errors).length > 0;
    setTried(isFaulty);
    if (isFaulty) return goToFault(form);
    setBusy(true);
    await send(draft);
    setBusy(false);
  };

  return {
    setDraft,
    busy,
    isLoading: resourceExampleCategoriesLoader && !resourceExampleCategories.length,
    onSubmit(event: FormEvent<HTMLElement>) {
      event.preventDefault();
      void submit(event.currentTarget);
    },
    fields: {
      draft,
      onChange: (change: Partial<ExampleDraft>) => setDraft((before) => ({ ...before, ...change })),
      errors,
      tried,
    },
  };
};
