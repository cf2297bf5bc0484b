import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { CODE_LANGUAGES, CODE_THEMES, TAB_SIZES } from '#renderer/snippets/editor/codeSettings.ts';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { FormDialog } from '#renderer/ui/form/FormDialog.tsx';
import { changesBetween } from '#shared/changesBetween.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { useSaveSetting } from './useSaveSetting.ts';

const CHOICES = {
  language: Object.entries(CODE_LANGUAGES),
  theme: CODE_THEMES.map((theme) => [theme, appUtils.toTitleCase(theme)] as const),
  tabSize: TAB_SIZES.map((size) => [String(size), String(size)] as const),
};
type Field = keyof typeof CHOICES;
const TEXTS: Record<Field, { label: TextKey; placeholder: TextKey }> = {
  language: { label: 'profile.editorLanguage', placeholder: 'profile.codeEditorLanguagePlaceholder' },
  theme: { label: 'profile.editorTheme', placeholder: 'profile.codeEditorThemePlaceholder' },
  tabSize: { label: 'profile.editorTabSize', placeholder: 'profile.codeEditorTabSizePlaceholder' },
};
const FIELDS = Object.keys(CHOICES) as Field[];

/** What new code snippets start with, and how code looks. */
const CodeEditorSettingsModal = () => {
  const t = useTranslate();
  const save = useSaveSetting();
  const stored = useShared((state) => state.usersReducer.user?.codeEditorSettings);
  const [chosen, setChosen] = useState<Partial<Record<Field, string>>>({});
  const values: Record<Field, string> = {
    language: stored?.language ?? '',
    theme: stored?.theme ?? '',
    tabSize: String(stored?.tabSize ?? ''),
    ...chosen,
  };
  const [tried, setTried] = useState(false);

  const submit = async () => {
    setTried(true);
    if (FIELDS.some((name) => !values[name])) return false;
    const codeEditorSettings = changesBetween(stored ?? {}, { ...values, tabSize: Number(values.tabSize) });
    return save({ codeEditorSettings }, 'profile.codeEditorSettingsChangedSuccess');
  };
  return (
    <FormDialog
      title={t('profile.codeEditorSettings')}
      submitLabel={t('common.save')}
      cancelLabel={t('common.close')}
      closeLabel={t('profile.closeCodeEditorModalAria')}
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
          label={t(TEXTS[name].label)}
          value={values[name]}
          error={tried && !values[name]}
          onChange={({ target }) => setChosen((before) => ({ ...before, [name]: target.value }))}
          slotProps={{ select: { displayEmpty: true } }}
          sx={{ mb: 2 }}
        >
          {!values[name] && (
            <MenuItem value="" disabled>
              {t(TEXTS[name].placeholder)}
            </MenuItem>
          )}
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
