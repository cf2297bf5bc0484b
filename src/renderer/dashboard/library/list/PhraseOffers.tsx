import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import type { CardProps } from '#renderer/dashboard/library/snippet-form/snippetFormData.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { useCardTurn } from '#renderer/ui/turns.ts';
import { prefillFromPhrase } from '../snippet-form/prefillFromPhrase.ts';
import { usePhraseDigest } from '../snippet-form/usePhraseDigest.ts';

/** The page is for the library: the rest waits until one of these is taken or dismissed. */
const SHOWN = 2;

/** Phrases that the user keeps typing, each one step from being a snippet. */
export const PhraseOffers = ({ onCreate }: CardProps) => {
  const t = useTranslate();
  const { digest, dismiss } = usePhraseDigest();
  const mayShow = useCardTurn('phrases', Boolean(digest?.candidates.length));
  if (!digest || !mayShow) return null;
  return (
    <Box component="section" aria-label={t('triggers.phraseMiner.title')} sx={{ mb: 2 }}>
      <Typography variant="caption" color="text.secondary" title={t('triggers.phraseMiner.privacyTooltip')}>
        {t('triggers.phraseMiner.title')} · {t('triggers.phraseMiner.privacyNote')}
      </Typography>
      {digest.candidates.slice(0, SHOWN).map((candidate) => (
        <Box key={candidate.hash} sx={{ display: 'flex', alignItems: 'center', gap: 1.5, mt: 1 }}>
          <Typography noWrap sx={{ flex: 1 }}>
            {candidate.phrase}
          </Typography>
          <Typography variant="caption" color="text.secondary">
            {t('triggers.phraseMiner.times', { n: candidate.count })}
          </Typography>
          <AppButton className="main-btn-secondary" onClick={() => onCreate(prefillFromPhrase(candidate))}>
            {t('triggers.phraseMiner.makeSnippet')}
          </AppButton>
          <IconButton
            aria-label={t('triggers.phraseMiner.dismiss')}
            onClick={() => void dismiss(candidate.hash)}
          >
            <Close />
          </IconButton>
        </Box>
      ))}
    </Box>
  );
};
