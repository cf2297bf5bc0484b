/** Under a snippet's text: adds fields to fill in, and lists to choose from, where the cursor stands. */
import FormatListBulleted from '@mui/icons-material/FormatListBulleted';
import ShortText from '@mui/icons-material/ShortText';
import WarningAmber from '@mui/icons-material/WarningAmber';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import Tooltip from '@mui/material/Tooltip';
import { type ReactNode, type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { EditorHandle } from '#renderer/snippets/editor/editorHandle.ts';
import { showLists } from '#renderer/snippets/editor/fieldChips.ts';
import InfoPopup from '#renderer/ui/InfoPopup.tsx';
import type { SnippetType, VariableChoice } from '#shared/records.ts';
import { CHOICE_LIMITS } from '#shared/snippet/choices/choiceLimits.ts';
import { variableNameKey } from '#shared/snippet/dynamicVariables.ts';
import { withoutPictures } from '#shared/snippet/withoutPictures.ts';
import { ChoiceVariableDialog } from './ChoiceVariableDialog.tsx';
import { fieldKeysIn, fieldToken, proposedFieldName } from './fieldNames.ts';
import { insertAtCursor, isRichText, type ValueEditor } from './insertAtCursor.ts';
import { NewFieldName } from './NewFieldName.tsx';

interface Props {
  type: SnippetType;
  value: string;
  /** Carries the editor that holds the value. */
  textareaRef: RefObject<EditorHandle<ValueEditor> | null>;
  choices?: readonly VariableChoice[] | null;
  /** Without this the toolbar offers no choice lists. */
  onChoicesChange?(choices: VariableChoice[]): void;
  /** Says what a field is for. */
  help?: ReactNode;
  /** What stands at the end of the line. */
  children?: ReactNode;
}

export const ReplacementToolbar = (props: Props) => {
  const { type, value, textareaRef, choices, onChoicesChange, help, children } = props;
  const t = useTranslate();
  const [naming, setNaming] = useState(false);
  const nameButton = useRef<HTMLButtonElement>(null);
  /** The list that the dialog is open on; "new" for one that is not there yet. */
  const [dialog, setDialog] = useState<number | 'new' | null>(null);

  const offersChoices = type === 'text' && onChoicesChange !== undefined;
  const lists = offersChoices ? (choices ?? []) : [];
  const keyOf = ({ name }: VariableChoice) => variableNameKey(name);
  const listKeys = new Set(lists.map(keyOf));
  // Once for each text: the form around it is drawn anew with each key.
  const text = useMemo(() => withoutPictures(value), [value]);
  const fieldKeys = useMemo(() => fieldKeysIn(text), [text]);
  const isFull = lists.length >= CHOICE_LIMITS.maxChoices;

  const insert = (name: string) => insertAtCursor(textareaRef.current, fieldToken(name));

  // After each render: the framework may have replaced the editor.
  useEffect(() => {
    const editor = textareaRef.current?.editor;
    if (!offersChoices || !editor || !isRichText(editor)) return;
    showLists(editor, listKeys, (key) => setDialog(lists.findIndex((list) => keyOf(list) === key)));
  });

  /** The dialog gives the keyboard back to what opened it, where the next Enter would open it again. */
  const closeDialog = () => {
    // At once, since whoever types on means the text.
    flushSync(() => setDialog(null));
    const editor = textareaRef.current?.editor;
    if (editor && isRichText(editor)) editor.view.focus();
  };
  const saveList = (choice: VariableChoice) => {
    if (dialog === 'new') {
      insert(choice.name);
      onChoicesChange?.([...lists, choice]);
    } else onChoicesChange?.(lists.map((each, index) => (index === dialog ? choice : each)));
    closeDialog();
  };

  return (
    // As high as the field for a new name, which takes a button's place.
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1, minHeight: 42 }}>
      {naming ? (
        <NewFieldName
          proposed={proposedFieldName(text)}
          taken={listKeys}
          onInsert={(name) => {
            insert(name);
            setNaming(false);
          }}
          onCancel={() => {
            setNaming(false);
            setTimeout(() => nameButton.current?.focus());
          }}
        />
      ) : (
        <Button ref={nameButton} size="small" startIcon={<ShortText />} onClick={() => setNaming(true)}>
          {t('manageResources.addReplacement')}
        </Button>
      )}
      {help}
      {offersChoices && (
        <>
          <Tooltip title={isFull ? t('manageResources.choiceLimitReached') : ''}>
            <span>
              <Button
                size="small"
                startIcon={<FormatListBulleted />}
                disabled={isFull}
                onClick={() => setDialog('new')}
              >
                {t('manageResources.addChoice')}
              </Button>
            </span>
          </Tooltip>
          <InfoPopup>{t('manageResources.choicesInfo')}</InfoPopup>
        </>
      )}
      {lists.map((choice, index) => {
        const isMissing = !fieldKeys.has(keyOf(choice));
        const count = t('manageResources.choiceOptionsCount', { count: choice.options.length });
        return (
          <Tooltip
            key={keyOf(choice)}
            title={isMissing ? t('manageResources.choiceTokenMissing', { name: choice.name }) : ''}
          >
            <Chip
              variant="outlined"
              color={isMissing ? 'warning' : 'primary'}
              icon={isMissing ? <WarningAmber /> : undefined}
              label={`${fieldToken(choice.name)} · ${count}`}
              aria-label={t('manageResources.editChoice', { name: choice.name })}
              onClick={() => setDialog(index)}
              onDelete={() => onChoicesChange?.(lists.filter((_, at) => at !== index))}
              sx={{ maxWidth: 320 }}
            />
          </Tooltip>
        );
      })}
      {children}
      {dialog !== null && (
        <ChoiceVariableDialog
          initial={dialog === 'new' ? undefined : lists[dialog]}
          takenNames={new Set(lists.filter((_, index) => index !== dialog).map(keyOf))}
          replacementNames={new Set([...fieldKeys].filter((key) => !listKeys.has(key)))}
          onCancel={closeDialog}
          onSave={saveList}
        />
      )}
    </Box>
  );
};
