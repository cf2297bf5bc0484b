import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import {
  CODE_LANGUAGES,
  CODE_THEMES,
  FIRST_CODE_SETTINGS,
  TAB_SIZES,
} from '#renderer/snippets/editor/codeSettings.ts';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { FormDialog } from '#renderer/ui/form/FormDialog.tsx';
import { useSaveSetting } from './useSaveSetting.ts';

const CHOICES = {
  language: Object.entries(CODE_LANGUAGES),
  theme: CODE_THEMES.map((theme) => [theme, appUtils.toTitleCase(theme)] as const),
  tabSize: TAB_SIZES.map((size) => [String(size), String(size)] as const),
};
type Field = keyof typeof CHOICES;
const LABELS: Record<Field, string> = {
  language: 'profile.editorLanguage',
  theme: 'profile.editorTheme',
  tabSize: 'profile.editorTabSize',
};
const FIELDS = Object.keys(CHOICES) as Field[];

/** What new code snippets start with, and how code looks. */
const CodeEditorSettingsModal = () => {
  const t = useTranslate();
  const save = useSaveSetting();
  const stored = useShared((state) => state.usersReducer.user?.codeEditorSettings);
  const [values, setValues] = useState<Record<Field, string>>({
    language: stored?.language || FIRST_CODE_SETTINGS.language,
    theme: stored?.theme || FIRST_CODE_SETTINGS.theme,
    tabSize: String(stored?.tabSize || FIRST_CODE_SETTINGS.tabSize),
  });

  const submit = async () => {
    const codeEditorSettings = { ...values, tabSize: Number(values.tabSize) };
    return save({ codeEditorSettings }, 'profile.codeEditorSettingsChangedSuccess');
  };
  return (
    <FormDialog
      title={t('profile.codeEditorSettings')}
      submitLabel={t('common.save')}
      firstField="language"
      onSubmit={submit}
    >
      {FIELDS.map((name) => (
        <TextField
          key={name}
          id={`code-${name}`}
          name={name}
          select
          fullWidth
          label={t(LABELS[name])}
          value={values[name]}
          onChange={({ target }) => setValues((before) => ({ ...before, [name]: target.value }))}
          sx={{ mb: 2 }}
        >
          {CHOICES[name].map(([value, label]) => (
            <MenuItem key={value} value={value}>
              {label}
            </MenuItem>
          ))}
        </TextField>
      ))}
    </FormDialog>
  );
};

export default CodeEditorSettingsModal;
