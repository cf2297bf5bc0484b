import Visibility from '@mui/icons-material/Visibility';
import VisibilityOff from '@mui/icons-material/VisibilityOff';
import IconButton from '@mui/material/IconButton';
import InputAdornment from '@mui/material/InputAdornment';
import type { ReactNode } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FormField, type FormFieldProps } from './FormField.tsx';

interface Props extends Omit<FormFieldProps, 'type' | 'slotProps'> {
  visible: boolean;
  onVisibleChange(visible: boolean): void;
  /** Further buttons at the field's end. */
  tools?: ReactNode;
}

export const PasswordField = ({ visible, onVisibleChange, tools, ...props }: Props) => {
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
              {tools}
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
