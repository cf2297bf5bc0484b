import Autocomplete from '@mui/material/Autocomplete';
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import CircularProgress from '@mui/material/CircularProgress';
import type { SxProps, Theme } from '@mui/material/styles';
import TextField from '@mui/material/TextField';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { getTags } from '#renderer/dashboard/data/exampleActions.ts';
import type { ResourceExampleTag } from '#renderer/dashboard/data/exampleRecords.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { NO_MESSAGE } from '#renderer/ui/form/fieldError.ts';
import { addTag, checkTags, type TagError, type TagVariant } from './tagRules.ts';

const SEARCH_DELAY_MS = 400;
const MAX_SUGGESTIONS = 12;

interface Props {
  variant: TagVariant;
  tags: string[];
  onChange(tags: string[]): void;
  disabled?: boolean;
  /** What a form finds wrong once it was left or sent. */
  error?: string | undefined;
  onBlur?(): void;
  sx?: SxProps<Theme>;
}

const useSuggestions = (typed: string) => {
  const dispatch = useAppDispatch();
  const [found, setFound] = useState<ResourceExampleTag[]>([]);
  const [searching, setSearching] = useState(false);
  useEffect(() => {
    let isCurrent = true;
    const search = async () => {
      const q = typed.trim();
      if (!q) return setFound([]);
      setSearching(true);
      const reply = await dispatch(getTags({ q }));
      if (!isCurrent) return;
      setSearching(false);
      const tags = reply?.data.data;
      if (!Array.isArray(tags)) console.warn('[examples] no list of tags came');
      setFound(Array.isArray(tags) ? tags : []);
    };
    const timer = setTimeout(() => void search(), SEARCH_DELAY_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      setSearching(false);
    };
  }, [dispatch, typed]);
  return { found, searching };
};

/** Up to five words. Space and Enter end one. */
export const ExampleTagPicker = ({ variant, tags, onChange, disabled, error, onBlur, sx }: Props) => {
  const { t, locale } = useLocale();
  const [typed, setTyped] = useState('');
  const [fault, setFault] = useState<TagError | null>(null);
  const { found, searching } = useSuggestions(typed);
  const usesOf = new Map(found.map(({ name, usageCount }) => [name, usageCount ?? 0]));
  const isChosen = (name: string) =>
    tags.some((tag) => (variant === 'form' ? tag.toLowerCase() === name.toLowerCase() : tag === name));

  const take = (result: string[] | TagError, clears: boolean) => {
    if (!Array.isArray(result)) return setFault(result);
    setFault(null);
    onChange(result);
    if (clears) setTyped('');
  };
  const endWord = (event: KeyboardEvent) => {
    if ((event.key !== ' ' && event.key !== 'Enter') || event.nativeEvent.isComposing || !typed.trim())
      return;
    // The arrow keys have reached a suggestion: the field takes that one itself.
    if (event.key === 'Enter' && (event.target as Element).hasAttribute('aria-activedescendant')) return;
    event.preventDefault();
    event.stopPropagation();
    take(addTag(tags, typed, variant), true);
  };

  const label = t('resourceCenter.addUpTo5Tags');
  const message = fault ? ('key' in fault ? t(fault.key) : fault.text) : error;
  return (
    <Autocomplete
      multiple
      freeSolo
      disabled={disabled ?? false}
      options={found
        .map(({ name }) => name)
        .filter((name) => !isChosen(name))
        .slice(0, MAX_SUGGESTIONS)}
      filterOptions={(options) => options}
      value={tags}
      inputValue={typed}
      onInputChange={(_, text, reason) => {
        if (reason !== 'input' && reason !== 'clear') return;
        setFault(null);
        setTyped(text);
      }}
      onChange={(_, changed, reason) =>
        take(checkTags(changed, variant), reason === 'selectOption' || reason === 'createOption')
      }
      onBlur={onBlur}
      renderOption={({ key, ...props }, name) => (
        <li key={key} {...props}>
          <Box>
            {name}
            <Box sx={{ color: 'text.secondary', fontSize: '1.2rem' }}>
              {(usesOf.get(name) ?? 0).toLocaleString(locale)} {t('resourceCenter.uses')}
            </Box>
          </Box>
        </li>
      )}
      renderValue={(chosen, itemProps) =>
        chosen.map((tag, index) => {
          const { key, ...props } = itemProps({ index });
          return <Chip key={key} {...props} size="small" label={tag} aria-label={`Tag ${tag}`} />;
        })
      }
      slotProps={{ listbox: { 'aria-label': t('resourceCenter.tagSuggestionsAria') } }}
      renderInput={(params) => (
        <TextField
          {...params}
          placeholder={tags.length ? '' : label}
          error={Boolean(message)}
          helperText={message ?? (onBlur && NO_MESSAGE)}
          onKeyDownCapture={endWord}
          slotProps={{
            ...params.slotProps,
            htmlInput: {
              ...params.slotProps.htmlInput,
              'aria-label': t('resourceCenter.tagInputAria'),
              title: label,
            },
            input: {
              ...params.slotProps.input,
              endAdornment: searching ? <CircularProgress size={16} /> : params.slotProps.input.endAdornment,
            },
          }}
        />
      )}
      sx={sx}
    />
  );
};
