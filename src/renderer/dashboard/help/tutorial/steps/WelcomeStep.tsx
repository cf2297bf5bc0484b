import ArrowForward from '@mui/icons-material/ArrowForward';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { settingsActions } from '#renderer/foundation/actions/settingsActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import logo from '../../../../../../assets/icons/icon.svg';
import { WelcomeLanguageSelect } from '../demos/WelcomeLanguageSelect.tsx';
import { useLesson, useTutorial } from './useTutorial.ts';

export const WelcomeStep = () => {
  const { t, locale } = useLocale();
  const dispatch = useAppDispatch();
  const tutorial = useTutorial();
  const { isPreparing } = useLesson();
  return (
    <>
      <Box
        sx={{
          flex: 1,
          display: 'flex',
          flexDirection: 'column',
          alignItems: 'center',
          justifyContent: 'center',
          px: 3,
          textAlign: 'center',
        }}
      >
        <img src={logo} alt="Tandrivel Raradi logo" width={64} height={64} />
        <Typography
          id="tutorial-title"
          component="h2"
          sx={{ m: 0, mt: 3.5, fontSize: '3rem', fontWeight: 700, lineHeight: 1.25, textWrap: 'balance' }}
        >
          {t('tutorialModal.welcome.title')}
        </Typography>
        <Typography component="p" color="textSecondary" sx={{ m: 0, mt: 1.75, mb: 2, fontSize: '1.6rem' }}>
          {t('tutorialModal.welcome.subtitle')}
        </Typography>
        <AppButton
          className="main-btn-primary"
          autoFocus
          busy={isPreparing}
          onClick={() => void tutorial.begin()}
        >
          <Box component="span" sx={{ display: 'inline-flex', alignItems: 'center', gap: 1, px: 1.5 }}>
            {t('tutorialModal.welcome.cta')}
            <ArrowForward aria-hidden />
          </Box>
        </AppButton>
        <Box role="status" sx={{ minHeight: 22, mt: 1.5, color: 'text.secondary' }}>
          {isPreparing && t('tutorialModal.activateResource.preparingSnippets')}
        </Box>
      </Box>
      <Box component="footer" sx={{ display: 'flex', alignItems: 'center', height: 72, px: 3 }}>
        <WelcomeLanguageSelect
          t={t}
          locale={locale}
          onChange={(code) => void dispatch(settingsActions.setLocaleAndSave(code))}
        />
      </Box>
    </>
  );
};
