import ToggleButton from '@mui/material/ToggleButton';
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { TextKey } from '#shared/translationTable.ts';

interface Props<Value extends string> {
  value: Value;
  /** Each value with the key of its text. */
  options: readonly (readonly [Value, TextKey])[];
  onChange(value: Value): void;
  label: string;
}

/** A few choices side by side, one of them taken. */
export const InlineChoice = <Value extends string>({ value, options, onChange, label }: Props<Value>) => {
  const t = useTranslate();
  return (
    <ToggleButtonGroup
      exclusive
      value={value}
      aria-label={label}
      onChange={(_, next: Value | null) => next && onChange(next)}
    >
      {options.map(([option, text]) => (
        <ToggleButton key={option} value={option}>
          {t(text)}
        </ToggleButton>
      ))}
    </ToggleButtonGroup>
  );
};

export type Order = 'desc' | 'asc';

export const OrderChoice = ({ value, onChange }: { value: Order; onChange(value: Order): void }) => {
  const t = useTranslate();
  return (
    <InlineChoice
      value={value}
      onChange={onChange}
      label={t('manageResources.sortResources')}
      options={[
        ['desc', 'resourceCenter.filterNewest'],
        ['asc', 'resourceCenter.filterOldest'],
      ]}
    />
  );
};
