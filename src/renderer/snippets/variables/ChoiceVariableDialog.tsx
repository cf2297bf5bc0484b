/** Writes one choice list: its name, and for each option what the list shows and what is inserted. */
import Close from '@mui/icons-material/Close';
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import IconButton from '@mui/material/IconButton';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { type FocusEvent, type KeyboardEvent, useEffect, useId, useRef, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { RichTextEditor } from '#renderer/snippets/editor/RichTextEditor.tsx';
import { paragraphOf } from '#renderer/snippets/editor/snippetHtml.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import { UnsavedChangesDialog } from '#renderer/ui/UnsavedChangesDialog.tsx';
import { isSaveChord } from '#renderer/ui/useWindowKeys.ts';
import type { VariableChoice } from '#shared/records.ts';
import { CHOICE_LIMITS } from '#shared/snippet/choices/choiceLimits.ts';
import { variableNameKey } from '#shared/snippet/dynamicVariables.ts';
import { highAsSidebar } from '../editor/editorStyles.ts';
import { ChoiceOptionList } from './ChoiceOptionList.tsx';
import { checkChoice, faultText, faultyOption, isNameTaken } from './choiceCheck.ts';
import { FieldNameInput } from './FieldNameInput.tsx';
import { fieldToken } from './fieldNames.ts';

const editorHeight = {
  '& .editor-layout': { height: 'max(180px, 30vh)' },
  // Lower windows scroll the whole dialog.
  '@media (max-height: 760px)': highAsSidebar,
};

interface Props {
  /** The list that is changed; none for a new one. */
  initial?: VariableChoice;
  takenNames: ReadonlySet<string>;
  replacementNames: ReadonlySet<string>;
  onCancel(): void;
  onSave(choice: VariableChoice): void;
}

const blank = () => ({ label: '', html: '' });
const textOf = (label: string) => (label.trim() ? paragraphOf(label.trim()) : '');

/** Once the dialog stands and its own focus handling is through. */
const afterTwoFrames = (run: () => void) => requestAnimationFrame(() => requestAnimationFrame(run));

/** Escape that some control in the dialog, or the input method, needs for itself. */
const isTakenEscape = ({ nativeEvent, target }: KeyboardEvent) =>
  nativeEvent.isComposing ||
  nativeEvent.keyCode === 229 ||
  (target instanceof Element && target.closest('.editor-toolbar, select') !== null);

export const ChoiceVariableDialog = ({ initial, takenNames, replacementNames, onCancel, onSave }: Props) => {
  const t = useTranslate();
  const titleId = useId();
  const isNew = !initial;
  const [name, setName] = useState(initial?.name ?? '');
  const [options, setOptions] = useState(() => initial?.options ?? [blank(), blank()]);
  const [selected, setSelected] = useState(0);
  /** Counts the options shown, so that each gets an editor of its own. */
  const [shown, setShown] = useState(0);
  const [tried, setTried] = useState(false);
  const [closing, setClosing] = useState(false);
  const opened = useRef({ name, options }).current;
  const nameField = useRef<HTMLInputElement>(null);
  const labelField = useRef<HTMLInputElement>(null);
  /** Pressed here too: a menu or a field that Escape has closed hands over only its release. */
  const escapes = useRef(false);

  const { choice, fault } = checkChoice({ name, options }, { takenNames, replacementNames, isNew });
  const token = fieldToken(variableNameKey(name).trim());
  const option = options[selected] ?? blank();

  useEffect(() => {
    afterTwoFrames(() => (isNew ? nameField : labelField).current?.focus());
  }, [isNew]);

  const show = (index: number) => {
    setSelected(index);
    setShown((count) => count + 1);
  };
  const writeOption = (index: number) => {
    show(index);
    afterTwoFrames(() => labelField.current?.focus());
  };
  const change = (part: Partial<VariableChoice['options'][number]>) =>
    setOptions((before) => before.map((each, at) => (at === selected ? { ...each, ...part } : each)));
  /** The text follows the name until somebody edits it; one that was emptied stays empty. */
  const textFollows = option.html === textOf(option.label);
  const changeLabel = (label: string) => change({ label, ...(textFollows && { html: textOf(label) }) });
  /** Whoever comes to write another text replaces the one that followed. */
  const selectFollowing = ({ target }: FocusEvent) => {
    if (textFollows && target.matches('.ProseMirror'))
      afterTwoFrames(() => getSelection()?.selectAllChildren(target));
  };
  const addOption = () => {
    setOptions([...options, blank()]);
    writeOption(options.length);
  };
  const removeOption = (index: number) => {
    setOptions(options.filter((_, at) => at !== index));
    // The button that was pressed is gone, or has nothing left to remove.
    writeOption(index <= selected ? Math.max(0, selected - 1) : selected);
  };
  const askToCancel = () =>
    name === opened.name && options === opened.options ? onCancel() : setClosing(true);

  const save = () => {
    setTried(true);
    if (choice) {
      onSave(choice);
      return;
    }
    if (isNameTaken(fault) || fault === 'invalidName') {
      nameField.current?.focus();
      return;
    }
    const faulty = faultyOption(options);
    if (faulty >= 0 && faulty !== selected) show(faulty);
    afterTwoFrames(() => labelField.current?.focus());
  };

  /** Enter leads from field to field, as in the form below. */
  const leadOn = (next: (dialog: Element) => HTMLElement | null) => (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    next(event.currentTarget.closest('[role="dialog"]')!)?.focus();
  };

  const [hintStart, hintEnd] = t('manageResources.choiceNameHint', { token: '\n' }).split('\n');
  const nameHint = isNew ? (
    <>
      {hintStart}
      <code>{name ? token : '[#…#]'}</code>
      {hintEnd}
    </>
  ) : (
    t('manageResources.choiceNameLocked')
  );

  return (
    <Dialog
      open
      fullWidth
      maxWidth="lg"
      aria-labelledby={titleId}
      slotProps={{ paper: { 'data-choice-dialog': 'true' } as object }}
      onKeyDownCapture={({ currentTarget, target, nativeEvent }) => {
        if (!isSaveChord(nativeEvent) || !currentTarget.contains(target as Node)) return;
        // Before the editor takes it for a line break.
        nativeEvent.preventDefault();
        nativeEvent.stopPropagation();
        save();
      }}
      onKeyDown={(event) => {
        // The form around it has keys of its own.
        event.stopPropagation();
        escapes.current = event.key === 'Escape' && !isTakenEscape(event);
      }}
      onKeyUp={(event) => {
        event.stopPropagation();
        if (event.key === 'Escape' && escapes.current) askToCancel();
        escapes.current = false;
      }}
    >
      <DialogTitle component="div" sx={{ display: 'flex', alignItems: 'center', gap: 2, pb: 0.5 }}>
        <Typography id={titleId} variant="h5" component="h2" sx={{ flex: 1 }}>
          {t(isNew ? 'manageResources.choiceDialogTitle' : 'manageResources.choiceDialogEditTitle')}
        </Typography>
        <IconButton aria-label={t('common.close')} onClick={askToCancel}>
          <Close />
        </IconButton>
      </DialogTitle>
      <DialogContent sx={{ display: 'flex', flexDirection: 'column', gap: 2 }}>
        <Typography color="textSecondary">{t('manageResources.choiceDialogHelp')}</Typography>
        <FieldNameInput
          inputRef={nameField}
          label={t('manageResources.choiceName')}
          value={name}
          disabled={!isNew}
          error={isNameTaken(fault) || (tried && fault === 'invalidName')}
          helperText={isNameTaken(fault) && fault ? t(faultText(fault), { token }) : nameHint}
          onName={setName}
          onKeyDown={leadOn(() => labelField.current)}
          sx={{ maxWidth: 420 }}
        />
        <Box
          sx={{
            flex: 'none',
            display: 'flex',
            gap: 3,
            '@media (max-width: 760px)': { flexDirection: 'column', gap: 2 },
          }}
        >
          <ChoiceOptionList
            options={options}
            selected={selected}
            onSelect={writeOption}
            onRemove={removeOption}
            onAdd={addOption}
          />
          <Box sx={{ flex: 1, minWidth: 0, display: 'flex', flexDirection: 'column', gap: 2 }}>
            <TextField
              inputRef={labelField}
              label={t('manageResources.choiceOptionLabel')}
              value={option.label}
              error={
                tried && (fault === 'duplicateLabel' || (fault === 'invalidLabel' && !option.label.trim()))
              }
              onChange={({ target }) => changeLabel(target.value)}
              onKeyDown={leadOn((dialog) => {
                if (selected === options.length - 1) return dialog.querySelector<HTMLElement>('.ProseMirror');
                show(selected + 1);
                return labelField.current;
              })}
              slotProps={{ htmlInput: { maxLength: CHOICE_LIMITS.labelMax, dir: 'auto' } }}
            />
            <Box sx={editorHeight} onFocus={selectFollowing}>
              <Typography
                variant="body2"
                color="primary"
                sx={{ mb: 0.75, fontSize: '1.3rem', fontWeight: 700 }}
              >
                {t('manageResources.choiceOptionContent')}
              </Typography>
              <RichTextEditor
                key={shown}
                label={t('manageResources.choiceOptionContent')}
                messageValue={option.html}
                setMessage={(html) => change({ html })}
                preserveWhitespace
                takesFocus={false}
              />
            </Box>
          </Box>
        </Box>
      </DialogContent>
      <DialogActions>
        {tried && fault && !isNameTaken(fault) && (
          <Alert severity="warning" sx={{ mr: 'auto', py: 0 }}>
            {t(faultText(fault))}
          </Alert>
        )}
        <AppButton className="main-btn-secondary" onClick={askToCancel}>
          {t('common.cancel')}
        </AppButton>
        <AppButton className="main-btn-primary" onClick={save}>
          {t('common.save')}
        </AppButton>
      </DialogActions>
      <UnsavedChangesDialog
        open={closing}
        onStay={() => setClosing(false)}
        onDiscard={onCancel}
        onSave={() => {
          setClosing(false);
          save();
        }}
      />
    </Dialog>
  );
};
