import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { SnippetErrors } from './snippetErrors.ts';

interface Props {
  /** What the snippet still lacks. */
  errors: SnippetErrors;
  /** What the form's main button says. */
  create: string;
}

/** Leads a newcomer through the form: always the one thing that comes next. */
export const GuideSteps = ({ errors, create }: Props) => {
  const t = useTranslate();
  const next = () => {
    if (errors.text) return t(errors.text.key, errors.text.values);
    if (errors.key) return t('onboardingGuide.afterText', { create });
    const [error] = Object.values(errors);
    return error ? t(error.key, error.values) : t('onboardingGuide.readyToCreate', { create });
  };
  return (
    <Typography role="status" sx={{ mb: 1.5 }}>
      <Box component="span" sx={{ mr: 1, color: 'info.main', fontWeight: 700 }}>
        {t('onboardingGuide.stage', { current: 2 })}
      </Box>
      {next()}
    </Typography>
  );
};
