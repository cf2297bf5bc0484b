import OpenInNew from '@mui/icons-material/OpenInNew';
import Typography from '@mui/material/Typography';
import { ask } from '#renderer/foundation/bridge.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import { publicPage } from './publicPage.ts';

const PageLink = ({ page, text }: { page: string; text: string }) => (
  <TextLink icon={<OpenInNew />} onClick={() => void ask('openExternalUrl', page)}>
    {text}
  </TextLink>
);

/** What a new account agrees to. A service without a web site has no terms to agree to. */
export const ConsentLine = () => {
  const { t, space } = useLocale();
  const terms = publicPage('/terms-of-service');
  const privacy = publicPage('/privacy-policy');
  if (!terms || !privacy) return null;
  return (
    <Typography variant="body2" color="textSecondary">
      {t('auth.byCreatingAccept')}
      <br />
      <PageLink page={terms} text={t('auth.termsAndConditions')} />
      {space + t('auth.andAcknowledge') + space}
      <PageLink page={privacy} text={t('auth.privacyPolicy')} />
    </Typography>
  );
};
