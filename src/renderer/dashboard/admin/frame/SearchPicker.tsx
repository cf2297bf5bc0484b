import { useEffect, useRef, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { RecordPicker } from '#renderer/ui/RecordPicker.tsx';
import { requestToken } from '#shared/requestToken.ts';

const SEARCH_DELAY_MS = 250;

interface Option {
  id?: string | number;
}

/** What the server finds for the text that the user has stopped typing. */
export const useSearched = <Found extends Option>(
  load: (text: string) => Promise<Found[] | undefined>,
  onFail?: (error: unknown) => void,
) => {
  const [text, setText] = useState('');
  const [options, setOptions] = useState<Found[]>([]);
  const [searching, setSearching] = useState(true);
  const [answers] = useState(requestToken);
  const latest = useRef({ load, onFail });
  latest.current = { load, onFail };

  useEffect(() => {
    const isLatest = answers.next();
    setSearching(true);
    const timer = setTimeout(async () => {
      let found: Found[] | undefined;
      try {
        found = await latest.current.load(text);
      } catch (error) {
        if (isLatest()) latest.current.onFail?.(error);
      }
      if (!isLatest()) return;
      setOptions(found ?? []);
      setSearching(false);
    }, SEARCH_DELAY_MS);
    return () => {
      clearTimeout(timer);
      answers.cancel();
    };
  }, [answers, text]);
  return { options, searching, search: setText };
};

interface Props<Found extends Option> {
  found: ReturnType<typeof useSearched<Found>>;
  label: string;
  nameOf(option: Found): string;
  value: Found | null;
  onChoose(option: Found | null): void;
  noneText?: string;
  mayChoose?(option: Found): boolean;
  disabled?: boolean;
  autoFocus?: boolean;
  error?: string | undefined;
  /** Says who or what can be found. */
  hint?: string;
}

/** One record out of more than a list can hold. */
export const SearchPicker = <Found extends Option>({
  found: { options, searching, search },
  label,
  nameOf,
  value,
  onChoose,
  noneText,
  mayChoose = () => true,
  disabled = false,
  autoFocus = false,
  error,
  hint,
}: Props<Found>) => {
  const t = useTranslate();
  return (
    <RecordPicker<Found>
      options={options}
      filterOptions={(all) => all}
      openOnFocus={autoFocus}
      loading={searching}
      loadingText={t('common.loading')}
      noOptionsText={noneText ?? t('manageResources.noRows')}
      value={value}
      disabled={disabled}
      nameOf={nameOf}
      getOptionDisabled={(option) => !mayChoose(option)}
      onChoose={onChoose}
      onInputChange={(_, text, reason) => {
        // A choice changes the text too, but nobody has typed it.
        if (reason !== 'input' && reason !== 'clear') return;
        onChoose(null);
        search(text);
      }}
      field={{ label, placeholder: label, autoFocus, error: Boolean(error), helperText: error || hint }}
    />
  );
};
