import Facebook from '@mui/icons-material/Facebook';
import Instagram from '@mui/icons-material/Instagram';
import Twitter from '@mui/icons-material/Twitter';
import YouTube from '@mui/icons-material/YouTube';
import Box from '@mui/material/Box';
import { useTranslate } from '../foundation/translation.tsx';
import { DiscordMark, TikTokMark } from './networkMarks.tsx';

const env: Record<string, string | undefined> = import.meta.env ?? {};

/** The product's pages; a deployment names its own. */
const PAGES = [
  { network: 'facebook', address: env.VITE_FACEBOOK_PAGE, mark: <Facebook sx={{ fontSize: '1em' }} /> },
  { network: 'instagram', address: env.VITE_INSTAGRAM_PAGE, mark: <Instagram /> },
  { network: 'youtube', address: env.VITE_YOUTUBE_PAGE, mark: <YouTube sx={{ fontSize: '1em' }} /> },
  { network: 'twitter', address: env.VITE_TWITTER_PAGE, mark: <Twitter /> },
  { network: 'discord', address: env.VITE_DISCORD_PAGE, mark: <DiscordMark /> },
  { network: 'tiktok', address: env.VITE_TIKTOK_PAGE, mark: <TikTokMark sx={{ fontSize: 32 }} /> },
];

const Footer = () => {
  const t = useTranslate();
  const pages = PAGES.filter(({ address }) => address);
  return (
    <Box component="footer" sx={{ fontSize: '1.2rem', color: 'text.secondary' }}>
      {pages.length > 0 && (
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 1, mb: 1, fontSize: '2rem' }}>
          {pages.map(({ network, address, mark }) => (
            <a
              key={network}
              href={address}
              target="_blank"
              rel="noreferrer"
              className="color-primary"
              aria-label={`${network} link zq-link`}
              style={{ display: 'inline-flex' }}
            >
              {mark}
            </a>
          ))}
        </Box>
      )}
      © {new Date().getFullYear()} Tandrivel Raradi.{' '}
      <Box component="span" sx={{ display: 'inline-block' }}>
        {t('footer.allRightsReserved')}
      </Box>
    </Box>
  );
};

export default Footer;
