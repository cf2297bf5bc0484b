import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import type { ReactNode } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { CODE_LANGUAGES, CODE_THEMES, TAB_SIZES } from '#renderer/snippets/editor/codeSettings.ts';
import type { SnippetDraft } from './snippetDraft.ts';

interface Props {
  draft: SnippetDraft;
  onChange(change: Partial<SnippetDraft>): void;
}

/** How a code snippet is coloured and indented. */
export const CodeSettings = ({ draft, onChange }: Props) => {
  const t = useTranslate();
  const select = (field: 'language' | 'theme' | 'tabSize', label: string, options: ReactNode[]) => (
    <TextField
      select
      label={label}
      value={draft[field]}
      onChange={({ target }) => onChange({ [field]: target.value })}
      sx={{ minWidth: 140 }}
    >
      {options}
    </TextField>
  );
  const item = (value: string | number, name: string) => (
    <MenuItem key={value} value={value}>
      {name}
    </MenuItem>
  );
  const withOwn = <Value,>(list: readonly Value[], own: Value) =>
    list.includes(own) ? list : [own, ...list];
  return (
    <>
      {select(
        'language',
        t('profile.editorLanguage'),
        withOwn(Object.keys(CODE_LANGUAGES), draft.language).map((key) =>
          item(key, CODE_LANGUAGES[key] ?? key),
        ),
      )}
      {select(
        'theme',
        t('profile.editorTheme'),
        withOwn(CODE_THEMES, draft.theme).map((theme) =>
          item(theme, theme[0]?.toUpperCase() + theme.slice(1)),
        ),
      )}
      {select(
        'tabSize',
        t('profile.editorTabSize'),
        withOwn(TAB_SIZES, draft.tabSize).map((size) => item(size, String(size))),
      )}
    </>
  );
};
