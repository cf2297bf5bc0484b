import Autorenew from '@mui/icons-material/Autorenew';
import Visibility from '@mui/icons-material/Visibility';
import VisibilityOff from '@mui/icons-material/VisibilityOff';
import IconButton from '@mui/material/IconButton';
import InputAdornment from '@mui/material/InputAdornment';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FormField, type FormFieldProps } from './FormField.tsx';

interface Props extends Omit<FormFieldProps, 'type' | 'slotProps'> {
  visible: boolean;
  onVisibleChange(visible: boolean): void;
  /** Called when somebody wants a password made for them. */
  onGenerate?(): void;
}

export const PasswordField = ({ visible, onVisibleChange, onGenerate, ...props }: Props) => {
  const t = useTranslate();
  const title = t(visible ? 'auth.hidePassword' : 'auth.showPassword');
  return (
    <FormField
      {...props}
      type={visible ? 'text' : 'password'}
      slotProps={{
        input: {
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
