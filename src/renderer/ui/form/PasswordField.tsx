import Autorenew from '@mui/icons-material/Autorenew';
import Visibility from '@mui/icons-material/Visibility';
import VisibilityOff from '@mui/icons-material/VisibilityOff';
import IconButton from '@mui/material/IconButton';
import InputAdornment from '@mui/material/InputAdornment';
import type { KeyboardEvent } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FormField, type FormFieldProps } from './FormField.tsx';

interface Props extends Omit<FormFieldProps, 'type' | 'slotProps'> {
  visible: boolean;
  onVisibleChange(visible: boolean): void;
  /** Called when somebody wants a password made for them. */
  onGenerate?(): void;
}

const STOPS = 'a[href], button, input, select, textarea, [tabindex]';

/** Whoever types a password goes on to the next field; the buttons in this one are reached from there, with Shift+Tab. */
const passButtons = (event: KeyboardEvent<HTMLElement>) => {
  const { key, shiftKey, currentTarget: input } = event;
  if (key !== 'Tab' || shiftKey) return;
  const field = input.closest('.MuiInputBase-root');
  const next = [...(input.closest('form')?.querySelectorAll<HTMLElement>(STOPS) ?? [])].find(
    (stop) =>
      stop.tabIndex >= 0 &&
      !stop.matches(':disabled') &&
      !field?.contains(stop) &&
      input.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING,
  );
  if (!next) return;
  event.preventDefault();
  next.focus();
  if (next instanceof HTMLInputElement) next.select();
};

export const PasswordField = ({ visible, onVisibleChange, onGenerate, ...props }: Props) => {
  const t = useTranslate();
  const title = t(visible ? 'auth.hidePassword' : 'auth.showPassword');
  return (
    <FormField
      {...props}
      type={visible ? 'text' : 'password'}
      slotProps={{
        input: {
          onKeyDown: passButtons,
          endAdornment: (
            <InputAdornment position="end">
              {onGenerate && (
                <IconButton
                  size="small"
                  title={t('auth.generatePassword')}
                  aria-label={t('auth.generatePassword')}
                  onClick={onGenerate}
                >
                  <Autorenew fontSize="small" />
                </IconButton>
              )}
              <IconButton
                edge="end"
                size="small"
                title={title}
                aria-label={title}
                aria-pressed={visible}
                onClick={() => onVisibleChange(!visible)}
              >
                {visible ? <VisibilityOff fontSize="small" /> : <Visibility fontSize="small" />}
              </IconButton>
            </InputAdornment>
          ),
        },
      }}
    />
  );
};
