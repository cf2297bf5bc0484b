/** Brings the snippets of another program, or an export of this one, into the library. */
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useEffect, useMemo, useRef } from 'react';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import { FileDrop } from './FileDrop.tsx';
import { ImportOutcome } from './ImportOutcome.tsx';
import { rowsOf } from './importRules.ts';
import { PreviewNotes } from './PreviewNotes.tsx';
import { PreviewTable } from './PreviewTable.tsx';
import { type ImportSnippetsModalData, useImport } from './useImport.ts';

/** What a reading by AI costs. */
const AI_CREDITS = 10;

export const ImportSnippetsModal = () => {
  const { t, number } = useLocale();
  const dispatch = useAppDispatch();
  const { fileName, preview, importable, selection, result, busy, error, ...actions } = useImport();
  const main = useRef<HTMLButtonElement>(null);
  const rows = useMemo(() => (preview ? rowsOf(preview, selection) : []), [preview, selection]);
  const chosen = rows.filter(({ status }) => status === 'ok').length;
  const canChoose = preview?.canImport === true && importable.length > 0;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each step has a main button of its own
  useEffect(() => main.current?.focus({ preventScroll: true }), [canChoose, result]);

  const close = () => void dispatch(toggleGlobalModal({ opened: false }));
  // The tutorial waits for the outcome: nothing leads away from there.
  const isInTutorial = useShared(({ modalReducer }) =>
    Boolean((modalReducer.data as ImportSnippetsModalData | undefined)?.onImported),
  );
  const askForHelp = () => {
    close();
    window.location.hash = '#/customer-support';
  };
  const headline = () => {
    if (!preview) return '';
    if (!preview.canImport)
      return preview.unconvertible
        ? t('importSnippets.allRejected', { file: fileName, count: preview.unconvertible })
        : t('importSnippets.notRecognised', { file: fileName });
    return importable.length
      ? t('importSnippets.found', { file: fileName, count: number(preview.total) })
      : t('importSnippets.nothingNew');
  };

  const footer = () => {
    if (result)
      return (
        <AppButton ref={main} className="main-btn-primary" onClick={close}>
          {t('importSnippets.done')}
        </AppButton>
      );
    if (!preview) return undefined;
    return (
      <>
        <FileDrop small busy={busy !== null} onFile={(file) => void actions.choose(file)} />
        {canChoose && (
          <AppButton
            ref={main}
            className="main-btn-primary"
            busy={busy !== null}
            disabled={chosen === 0}
            onClick={() => void actions.commit()}
          >
            {t('importSnippets.importCta', { count: number(chosen) })}
          </AppButton>
        )}
      </>
    );
  };

  return (
    <DialogFrame
      title={t('importSnippets.title')}
      lead={t('importSnippets.subtitle')}
      closeLabel={t('importSnippets.closeAria')}
      width={960}
      actions={footer()}
    >
      {error && (
        <Alert severity="error" sx={{ mb: 2 }}>
          {error}
        </Alert>
      )}
      {!preview && <FileDrop busy={busy !== null} onFile={(file) => void actions.choose(file)} />}
      {!result && !canChoose && !isInTutorial && (
        <Box sx={{ mt: 2, textAlign: preview ? 'start' : 'center' }}>
          <TextLink onClick={askForHelp}>{t('importSnippets.supportNote')}</TextLink>
        </Box>
      )}
      {preview && !result && (
        <Box aria-live="polite" sx={{ display: 'grid', gap: 2 }}>
          <Typography variant="h6" component="p">
            {headline()}
          </Typography>
          {preview.items.length < preview.total && (
            <Typography>{t('importSnippets.truncated', { max: preview.items.length })}</Typography>
          )}
          <Box>
            <PreviewNotes preview={preview} rows={rows} />
          </Box>
          {!preview.canImport && !preview.aiRead && !preview.unconvertible && (
            <Box>
              <Typography sx={{ mb: 1.5 }}>{t('importSnippets.aiHint', { credits: AI_CREDITS })}</Typography>
              <AppButton
                className="main-btn-secondary"
                busy={busy !== null}
                onClick={() => void actions.readWithAi()}
              >
                {t('importSnippets.aiTry')}
              </AppButton>
            </Box>
          )}
          {canChoose && (
            <Box>
              <Typography color="textSecondary" sx={{ mb: 1 }}>
                {t('importSnippets.allSelectedNote', { count: number(chosen) })}
              </Typography>
              <PreviewTable
                rows={rows}
                importable={importable.length}
                selected={selection.size}
                disabled={busy !== null}
                onToggle={actions.toggle}
                onAll={actions.pickAll}
              />
            </Box>
          )}
        </Box>
      )}
      {result && (
        <ImportOutcome
          result={result}
          replaced={
            importable.filter(({ key, replacesSample }) => replacesSample && selection.has(key)).length
          }
        />
      )}
    </DialogFrame>
  );
};
