import Check from '@mui/icons-material/Check';
import Close from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import { useEffect, useRef, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { variableNameKey } from '#shared/snippet/dynamicVariables.ts';
import { FieldNameInput } from './FieldNameInput.tsx';
import { fieldToken } from './fieldNames.ts';

interface Props {
  proposed: string;
  /** Keys of the snippet's choice lists. */
  taken: ReadonlySet<string>;
  onInsert(name: string): void;
  onCancel(): void;
}

/** Asks for the name of a field before it goes into the text. */
export const NewFieldName = ({ proposed, taken, onInsert, onCancel }: Props) => {
  const t = useTranslate();
  const [name, setName] = useState(proposed);
  const input = useRef<HTMLInputElement>(null);
  const isTaken = taken.has(variableNameKey(name));

  useEffect(() => input.current?.select(), []);

  const insert = () => {
    if (name && !isTaken) onInsert(name);
  };

  return (
    <FieldNameInput
      className="EditorsReplacementWrapper"
      inputRef={input}
      name={t('manageResources.addReplacement')}
      value={name}
      onName={setName}
      error={isTaken}
      helperText={isTaken && t('manageResources.replacementNameIsChoice', { token: fieldToken(name) })}
      onKeyDown={(event) => {
        if (event.nativeEvent.isComposing || event.nativeEvent.keyCode === 229) return;
        if (event.key !== 'Enter' && event.key !== 'Escape') return;
        // The form around it would else be saved, or closed.
        event.preventDefault();
        event.stopPropagation();
        if (event.key === 'Enter') insert();
        else onCancel();
      }}
      buttons={
        <>
          <IconButton
            size="small"
            color="primary"
            aria-label={t('manageResources.addReplacement')}
            disabled={!name || isTaken}
            onClick={insert}
            sx={{ ml: 1 }}
          >
            <Check />
          </IconButton>
          <IconButton size="small" edge="end" aria-label={t('common.cancel')} onClick={onCancel}>
            <Close />
          </IconButton>
        </>
      }
      sx={{ width: 300 }}
    />
  );
};
