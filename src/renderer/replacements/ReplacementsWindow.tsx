/** Asks for a snippet's fields, shows its text as it grows, and hands it over to be pasted. */
import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { ask, listen, tell } from '#renderer/foundation/bridge.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { pasteSoon, signedInPerson } from '#renderer/snippets/chooser/handOver.ts';
import { loadTandrivelDateExamples } from '#renderer/snippets/editor/dateExamples.ts';
import { preloadSnippetView, SnippetView } from '#renderer/snippets/SnippetView.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { goToFault } from '#renderer/ui/form/goToFault.ts';
import { isInside, useWindowKeys } from '#renderer/ui/useWindowKeys.ts';
import { hasUnresolvedChoice, resolveTemplate } from '#shared/snippet/choices/applyChoices.ts';
import { normalizeExpansionPunctuation } from '#shared/snippet/expansionPunctuation.ts';
import { FillInFields } from './FillInFields.tsx';
import { type Answers, type FillInForm, type FillInRequest, fillInFormOf, noAnswers } from './fillInForm.ts';

interface State {
  form: FillInForm | null;
  answers: Answers;
  tried: boolean;
}
const startOf = (form: FillInForm | null): State => ({
  form,
  answers: noAnswers(form ?? { fields: [] }),
  tried: false,
});
const EMPTY_MS = 3500;

/** The text follows what is typed. A long one takes its time to draw, and so waits for a pause. */
const useShown = (state: State): State => {
  const [shown, setShown] = useState(state);
  const isNew = shown.form !== state.form;
  const length = state.form?.template.length ?? 0;
  useEffect(() => {
    const timer = setTimeout(() => setShown(state), isNew ? 0 : Math.min(300, length / 200));
    return () => clearTimeout(timer);
  }, [state, isNew, length]);
  return shown;
};

const textOf = ({ template, choices, type }: FillInForm, { values, picks }: Answers) =>
  resolveTemplate(template, values, picks, choices, type);

const dismiss = () => void ask('dismissReplacementWindow');

const submit = (form: FillInForm, answers: Answers) => {
  const { resource, captureSeq, expansionPunctuation, oldClipboard, ...request } = form.request;
  const { id = 0, key = '' } = resource;
  pasteSoon({
    resource: { ...resource, id, key, type: form.type, value: textOf(form, answers) },
    resourceKeyIdentifier: key,
    oldClipboard,
    quickAccess: request.quickAccess,
    previewWindowAccess: request.previewWindowAccess,
    fromReplacementsWindow: true,
    expansionPunctuation: normalizeExpansionPunctuation(expansionPunctuation) ?? undefined,
    demo: request.demo === true,
    offline: request.offline === true,
    captureSeq: typeof captureSeq === 'number' ? captureSeq : undefined,
    ...signedInPerson(),
  });
};

const ReplacementsWindow = () => {
  const t = useTranslate();
  const theme = useShared(({ settings }) => settings.activeTheme);
  const [state, setState] = useState(startOf(null));
  const [reveal, setReveal] = useState<string | null>(null);
  const fields = useRef<HTMLDivElement>(null);
  const { form, answers, tried } = state;
  const shown = useShown(state);

  const latest = useRef({ t, session: 0 });
  latest.current.t = t;

  useEffect(() => {
    void loadTandrivelDateExamples();
    void preloadSnippetView();
    const empty = setTimeout(() => void ask('closeReplacementWindow'), EMPTY_MS);
    const start = (next: FillInForm | null) => {
      setState(startOf(next));
      setReveal(null);
    };
    const take = (request: FillInRequest) => {
      // The main process sends each request twice, in case that the first one is lost.
      if (request.__session <= latest.current.session) return;
      latest.current.session = request.__session ?? latest.current.session;
      clearTimeout(empty);
      const next = fillInFormOf(request, signedInPerson(), latest.current.t);
      const names = JSON.stringify(next.fields.map(({ name }) => name));
      void ask('mirrorPageLog', `[ReplacementsWindow] extracted variables: ${names}`);
      start(next);
    };
    const endings = [
      listen('ReplacementWindowRequest', take),
      listen('replacementWindowReset', () => start(null)),
      () => clearTimeout(empty),
    ];
    return () => {
      for (const end of endings) end();
    };
  }, []);

  useEffect(() => {
    if (!form) return;
    fields.current?.querySelector<HTMLElement>('input:not([aria-hidden]), [role="combobox"]')?.focus();
    tell('confirmReplacementRendered');
  }, [form]);

  const isOpen = form && hasUnresolvedChoice([...form.choices.keys()], form.choices, answers.picks);
  const insert = () => {
    if (!form) return;
    setState((held) => ({ ...held, tried: true }));
    if (isOpen) goToFault(fields.current);
    else submit(form, answers);
  };
  /** Before the list hears it: once everything is chosen, Enter inserts there too, and the arrows open the list. */
  const insertFromChoice = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || isOpen) return;
    if (!isInside(event.nativeEvent, '[role="combobox"]')) return;
    event.preventDefault();
    event.stopPropagation();
    insert();
  };

  useWindowKeys((event) => {
    // An open list has its own keys.
    if (isInside(event, '[role="listbox"]')) return;
    if (event.key === 'Escape') {
      event.preventDefault();
      dismiss();
    } else if (event.key === 'Enter' && !event.shiftKey && !isInside(event, 'button, [role="combobox"]')) {
      event.preventDefault();
      insert();
    }
  });

  return (
    <Box
      component="form"
      id="replacements-container"
      className={`ReplacementWindowContainer ${theme}`}
      noValidate
      autoComplete="off"
      // The keys decide: the browser would take Shift+Enter for Enter.
      onSubmit={(event) => event.preventDefault()}
      sx={{ display: 'flex', flexDirection: 'column', height: '100vh', border: 1, borderColor: 'divider' }}
    >
      <Box
        component="header"
        sx={{
          display: 'flex',
          alignItems: 'center',
          gap: 1.5,
          px: 3,
          py: 1.5,
          borderBottom: 1,
          borderColor: 'divider',
          WebkitAppRegion: 'drag',
          '& > button': { WebkitAppRegion: 'no-drag' },
        }}
      >
        <Typography variant="h6" component="h1" noWrap sx={{ flex: 'none' }}>
          {t('replacementsWindow.windowTitle')}
        </Typography>
        <Typography color="textSecondary" noWrap dir="auto" sx={{ flex: 1, textAlign: 'left' }}>
          {form?.request.resource.name}
        </Typography>
        <IconButton aria-label={t('common.close')} onClick={dismiss}>
          <Close />
        </IconButton>
      </Box>
      <Box component="main" sx={{ flex: 1, minHeight: 0, display: 'flex' }}>
        <Box
          ref={fields}
          onKeyDownCapture={insertFromChoice}
          sx={{
            flex: 'none',
            width: 'clamp(260px, 36%, 420px)',
            display: 'flex',
            flexDirection: 'column',
            gap: 2.5,
            p: 3,
            borderInlineEnd: '1px solid',
            borderColor: 'divider',
            overflowY: 'auto',
            scrollbarWidth: 'thin',
          }}
        >
          {form && (
            <FillInFields
              form={form}
              answers={answers}
              tried={tried}
              onAnswer={(next) => setState((held) => ({ ...held, answers: next }))}
              onReveal={(name) => setReveal(`[#${name}#]`)}
            />
          )}
        </Box>
        <Box sx={{ flex: 1, minWidth: 0, p: 3, overflowY: 'auto', scrollbarWidth: 'thin' }}>
          {shown.form && (
            <SnippetView
              resource={{
                ...shown.form.request.resource,
                type: shown.form.type,
                value: textOf(shown.form, shown.answers),
              }}
              replacementToScroll={reveal}
              setReplacementToScroll={setReveal}
            />
          )}
        </Box>
      </Box>
      <Box
        component="footer"
        sx={{
          display: 'flex',
          justifyContent: 'flex-end',
          px: 3,
          py: 1.5,
          borderTop: 1,
          borderColor: 'divider',
        }}
      >
        <AppButton className="main-btn-primary" onClick={insert}>
          {t('common.submit')}
        </AppButton>
      </Box>
    </Box>
  );
};

export default ReplacementsWindow;
