import Check from '@mui/icons-material/Check';
import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { visuallyHidden } from '../visuallyHidden.ts';
import { passwordChecks } from './passwordRules.ts';

const TEXTS = {
  hasLower: 'auth.passwordCheckLower',
  hasUpper: 'auth.passwordCheckUpper',
  hasNumber: 'auth.passwordCheckNumber',
  hasSpecial: 'auth.passwordCheckSpecial',
  hasMinLength: 'auth.passwordCheckMinLength',
} as const;

export const PasswordChecklist = ({ password }: { password: string }) => {
  const { t, colon } = useLocale();
  const checks = passwordChecks(password);
  return (
    <Box component="ul" aria-live="polite" sx={{ display: 'grid', gap: 0.5, m: 0, p: 0, listStyle: 'none' }}>
      {(Object.keys(TEXTS) as (keyof typeof TEXTS)[]).map((name) => {
        const Mark = checks[name] ? Check : Close;
        return (
          <Box
            key={name}
            component="li"
            aria-atomic
            sx={{
              display: 'flex',
              alignItems: 'center',
              gap: 1,
              typography: 'body2',
              color: checks[name] ? 'success.main' : 'error.main',
            }}
          >
            <Mark fontSize="inherit" />
            <span>
              {t(TEXTS[name])}
              <Box component="span" sx={visuallyHidden}>
                {colon + t(checks[name] ? 'common.yes' : 'common.no')}
              </Box>
            </span>
          </Box>
        );
      })}
    </Box>
  );
};
