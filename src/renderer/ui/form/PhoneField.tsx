import InputAdornment from '@mui/material/InputAdornment';
import MenuItem from '@mui/material/MenuItem';
import Select from '@mui/material/Select';
import { type ChangeEvent, useMemo } from 'react';
import { defaultCountries, parseCountry, usePhoneInput } from 'react-international-phone';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { FormField, type FormFieldProps } from './FormField.tsx';
import { withDialCode } from './withDialCode.ts';

interface Props extends Omit<FormFieldProps, 'type' | 'slotProps' | 'value' | 'onChange'> {
  value: string;
  /** In the international form, such as "+49301234". */
  onPhone(phone: string): void;
}

const COUNTRIES = defaultCountries.map(parseCountry);

/** Where most people speak the language. */
const countryOf = (locale: string) => new Intl.Locale(locale).maximize().region?.toLowerCase() ?? 'us';

/** A number with its country's prefix, which can be chosen or typed. */
export const PhoneField = ({ value, onPhone, ...props }: Props) => {
  const { locale } = useLocale();
  const { inputValue, handlePhoneValueChange, inputRef, country, setCountry } = usePhoneInput({
    value,
    defaultCountry: countryOf(locale),
    disableDialCodePrefill: true,
    onChange: ({ phone }) => phone !== value && onPhone(phone),
  });
  const countries = useMemo(() => {
    const names = new Intl.DisplayNames(locale, { type: 'region' });
    return COUNTRIES.map(({ iso2, dialCode, name }) => ({
      iso2,
      dialCode,
      name: names.of(iso2.toUpperCase()) ?? name,
    })).sort((one, other) => one.name.localeCompare(other.name, locale));
  }, [locale]);
  return (
    <FormField
      {...props}
      type="tel"
      value={inputValue}
      onChange={(event) => {
        const phone = withDialCode(event.target.value, inputValue, country);
        if (phone) onPhone(phone);
        else handlePhoneValueChange(event as ChangeEvent<HTMLInputElement>);
      }}
      inputRef={inputRef}
      slotProps={{
        input: {
          startAdornment: (
            <InputAdornment position="start">
              <Select
                variant="standard"
                disableUnderline
                value={country.iso2}
                onChange={({ target }) => setCountry(target.value)}
                renderValue={(iso2) => iso2.toUpperCase()}
                inputProps={{ 'aria-label': `${props.label} +` }}
                MenuProps={{ slotProps: { paper: { sx: { maxHeight: 320 } } } }}
              >
                {countries.map(({ iso2, dialCode, name }) => (
                  <MenuItem key={iso2} value={iso2}>
                    {name} +{dialCode}
                  </MenuItem>
                ))}
              </Select>
            </InputAdornment>
          ),
        },
      }}
    />
  );
};
