import { useTranslate } from '../foundation/translation.tsx';
import { OptionPicker, type PickerProps } from './OptionPicker.tsx';

interface Props extends PickerProps {
  /** In percent of the container. */
  width?: number;
  popperClass?: string;
}

/** Searches in the options that are loaded. */
export const BasicAutocomplete = ({ width = 35, popperClass, label, ...rest }: Props) => {
  const t = useTranslate();
  return (
    <OptionPicker
      label={label ?? t('common.selectTeam')}
      sx={{ width: `${width}%`, my: '1rem' }}
      slotProps={{ popper: { className: popperClass } }}
      {...rest}
    />
  );
};
