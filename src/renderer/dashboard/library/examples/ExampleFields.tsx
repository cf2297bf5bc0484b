/** The fields of a suggested example. */
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import type { Editor } from '@tiptap/core';
import type { Ace } from 'ace-builds';
import { useRef, useState } from 'react';
import type { ExampleType } from '#renderer/dashboard/data/exampleRecords.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import type { EditorHandle } from '#renderer/snippets/editor/editorHandle.ts';
import { highAsSidebar } from '#renderer/snippets/editor/editorStyles.ts';
import { RichTextEditor } from '#renderer/snippets/editor/RichTextEditor.tsx';
import { TextCount, useTextCount } from '#renderer/snippets/editor/TextCount.tsx';
import { TYPE_LOOKS } from '#renderer/snippets/TypeChoice.tsx';
import { ReplacementToolbar } from '#renderer/snippets/variables/ReplacementToolbar.tsx';
import { NO_MESSAGE } from '#renderer/ui/form/fieldError.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { MAX_RESOURCES_LENGTH, RESOURCE_EXAMPLES_TYPES } from '#shared/snippet/snippetTypes.ts';
import { FillInHelp } from '../snippet-form/FillInHelp.tsx';
import { WCAGInfoWrapper } from '../snippet-form/WCAGInfoWrapper.tsx';
import { categoryText } from './categoryLooks.ts';
import { ExampleTagPicker } from './ExampleTagPicker.tsx';
import type { ExampleDraft, ExampleErrors } from './exampleDraft.ts';

const CodeEditor = lazyComponent(
  async () => (await import('#renderer/snippets/editor/CodeEditor.tsx')).CodeEditor,
);

interface Props {
  draft: ExampleDraft;
  onChange(change: Partial<ExampleDraft>): void;
  errors: ExampleErrors;
  /** All messages show once the user has tried to send. */
  tried: boolean;
  disabled?: boolean;
  /** The name has the keyboard from the start. */
  takesFocus?: boolean;
}

/** What can't be changed any more is still there to be read. */
const readable = {
  '& .MuiInputBase-root.Mui-disabled, & .MuiChip-root.Mui-disabled': { opacity: 1 },
  '& .MuiInputBase-input.Mui-disabled': { WebkitTextFillColor: 'currentColor', color: 'text.secondary' },
};

export const ExampleFields = ({
  draft,
  onChange,
  errors,
  tried,
  disabled = false,
  takesFocus = false,
}: Props) => {
  const { t, number } = useLocale();
  const { resourceExampleCategories } = useDashboard((state) => state.resourceExamplesReducer);
  const [left, setLeft] = useState<Partial<Record<keyof ExampleErrors, boolean>>>({});
  const textCount = useTextCount();
  const richText = useRef<HTMLTextAreaElement & EditorHandle<Editor>>(null);
  const code = useRef<EditorHandle<Ace.Editor>>(null);
  const { type, values } = draft;

  const leave = (field: keyof ExampleErrors) => () => setLeft((before) => ({ ...before, [field]: true }));
  const errorOf = (field: keyof ExampleErrors) => {
    const error = tried || left[field] ? errors[field] : undefined;
    return error && t(error.key, error.values);
  };
  const setValue = (value: string) => onChange({ values: { ...values, [type]: value } });

  return (
    <Box sx={[{ display: 'grid', gap: 2 }, highAsSidebar, disabled && readable]}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 2 }}>
        <TextField
          select
          required
          label={t('resourceCenter.chooseCategory')}
          value={draft.categoryId ?? ''}
          disabled={disabled}
          error={Boolean(errorOf('categoryId'))}
          helperText={errorOf('categoryId') ?? NO_MESSAGE}
          onBlur={leave('categoryId')}
          onChange={({ target }) => onChange({ categoryId: Number(target.value) })}
          sx={{ flex: '1 1 200px' }}
        >
          {resourceExampleCategories.map(({ id, name }) => (
            <MenuItem key={id} value={id}>
              {categoryText(t, name)}
            </MenuItem>
          ))}
        </TextField>
        <TextField
          required
          label={t('manageResources.name')}
          value={draft.name}
          disabled={disabled}
          autoFocus={takesFocus}
          error={Boolean(errorOf('name'))}
          helperText={errorOf('name') ?? NO_MESSAGE}
          onBlur={leave('name')}
          onChange={({ target }) => onChange({ name: target.value })}
          sx={{ flex: '2 1 260px' }}
          slotProps={{ htmlInput: { dir: 'auto', autoComplete: 'off' } }}
        />
        <TextField
          select
          required
          label={t('manageResources.columnType')}
          value={type}
          disabled={disabled}
          onChange={({ target }) => onChange({ type: target.value as ExampleType })}
          sx={{ width: 160 }}
        >
          {RESOURCE_EXAMPLES_TYPES.map(({ value }) => (
            <MenuItem key={value} value={value}>
              {t(TYPE_LOOKS[value].text)}
            </MenuItem>
          ))}
        </TextField>
      </Box>
      <div>
        {!disabled && (
          <Typography color="textSecondary" sx={{ display: 'flex', alignItems: 'center', gap: 0.75, mb: 1 }}>
            <InfoOutlined aria-hidden />
            {t('resourceCenter.addTagInstruction')}
          </Typography>
        )}
        <ExampleTagPicker
          variant="form"
          tags={draft.tag}
          disabled={disabled}
          error={errorOf('tag')}
          onBlur={leave('tag')}
          onChange={(tag) => onChange({ tag })}
        />
      </div>
      {type === 'text' ? (
        <RichTextEditor
          key="text"
          messageValue={values.text}
          setMessage={setValue}
          textareaRef={richText}
          checkMaxLength
          preserveWhitespace
          takesFocus={false}
          disabled={disabled}
          onCharacterCountChange={textCount.set}
          error={errorOf('text')}
        />
      ) : (
        <CodeEditor
          resourceValue={values.code}
          setResourceValue={setValue}
          textareaRef={code}
          language={draft.language}
          theme={draft.theme}
          tabSize={draft.tabSize}
          disabled={disabled}
          label={t('manageResources.columnValue')}
          error={errorOf('text')}
        />
      )}
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5 }}>
        {!disabled && (
          <>
            <ReplacementToolbar
              type={type}
              value={values[type]}
              textareaRef={type === 'text' ? richText : code}
            />
            <FillInHelp />
          </>
        )}
        <Box sx={{ ml: 'auto', display: 'flex', gap: 2, color: 'text.secondary' }}>
          {type === 'code' && <WCAGInfoWrapper />}
          <span>
            {t('adminDashboard.resourceExamples.characters')}{' '}
            <TextCount of={textCount}>
              {(count) => number(type === 'text' ? count : values.code.length)}
            </TextCount>{' '}
            {t('adminDashboard.resourceExamples.ofMaximumOf')} {number(MAX_RESOURCES_LENGTH)}
          </span>
        </Box>
      </Box>
    </Box>
  );
};
