import type { AutocompleteProps } from '@mui/material/Autocomplete';
import { type ChangeEvent, Fragment, type ReactNode, useCallback, useRef } from 'react';
import { useTranslate } from '../foundation/translation.tsx';
import Loader from './Loader.tsx';
import { RecordPicker } from './RecordPicker.tsx';

export type PickerOption = Record<string, unknown>;
type Framework = AutocompleteProps<PickerOption, false, false, false>;

export interface PickerProps
  extends Omit<Partial<Framework>, 'onChange' | 'renderInput' | 'value' | 'options'> {
  options?: readonly PickerOption[];
  /** Adds the next page to the options. */
  onFetchMore(): unknown;
  /** On the server. */
  totalItems?: number | string;
  value?: PickerOption | null;
  setValue(option: PickerOption | null): void;
  name?: string;
  error?: boolean;
  helperText?: ReactNode;
  label?: ReactNode;
  required?: boolean;
  /** The field that names an option, and one that tells two of the same name apart. */
  customProp?: string;
  secondaryCustomProp?: string;
  searchQ?(event: ChangeEvent<HTMLInputElement>): void;
}

export const labelOf = (option: PickerOption, first?: string, second?: string): string => {
  if (!first) return String(option.name ?? '');
  return `${option[first] ?? ''} ${second ? `(${option[second] ?? ''})` : ''}`;
};

/** Calls for the next page when the row that it is given to comes into sight. */
const useLastRow = (hasMore: boolean, onFetchMore: () => unknown) => {
  const observer = useRef<IntersectionObserver | null>(null);
  const fetchMore = useRef(onFetchMore);
  fetchMore.current = onFetchMore;
  return useCallback(
    (row: Element | null) => {
      observer.current?.disconnect();
      observer.current = new IntersectionObserver(([entry]) => {
        if (entry?.isIntersecting && hasMore) void fetchMore.current();
      });
      if (row) observer.current.observe(row);
    },
    [hasMore],
  );
};

/** A choice out of a list that the server gives page by page. */
export const OptionPicker = ({
  options = [],
  loading = false,
  onFetchMore,
  totalItems = 0,
  value = null,
  setValue,
  name,
  error,
  helperText,
  label,
  required,
  customProp,
  secondaryCustomProp,
  searchQ: _,
  ...rest
}: PickerProps) => {
  const t = useTranslate();
  const hasMore = options.length < Number(totalItems);
  const lastRow = useLastRow(hasMore, onFetchMore);
  const text = (option: PickerOption) => labelOf(option, customProp, secondaryCustomProp);
  return (
    <RecordPicker<PickerOption>
      options={options}
      loading={loading}
      value={value}
      onChoose={setValue}
      nameOf={text}
      field={{ name, label, required, error, helperText }}
      renderOption={({ key, ...row }, option) => {
        const isLast = option === options.at(-1);
        return (
          <Fragment key={key}>
            <li
              {...row}
              ref={isLast ? lastRow : undefined}
              title={text(option)}
              style={{ overflowWrap: 'anywhere' }}
            >
              {text(option)}
            </li>
            {isLast && loading && hasMore && (
              <li
                role="presentation"
                style={{ display: 'flex', alignItems: 'center', padding: '0.6rem 1.6rem' }}
              >
                {t('progressBar.loadMore')} <Loader padding="0 1rem" width="2rem" height="2rem" />
              </li>
            )}
          </Fragment>
        );
      }}
      {...rest}
    />
  );
};
