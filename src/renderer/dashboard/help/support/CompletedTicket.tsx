import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useNavigate } from 'react-router';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import type { HelpScreenState } from './helpScreenState.ts';
import { MessageText } from './MessageText.tsx';

/** In the place of the field in which somebody may just have been writing. */
export const CompletedTicket = ({ draft }: { draft: string }) => {
  const t = useTranslate();
  const navigate = useNavigate();
  const writeNewTicket = () => {
    const state: HelpScreenState = { message: draft };
    void navigate('/customer-support', { state });
  };
  return (
    <>
      <Typography variant="h6" component="h2">
        {t('support.ticketCompleted')}
      </Typography>
      {draft && (
        <Box sx={{ display: 'grid', gap: 1.5, mt: 1.5 }}>
          <Typography color="textSecondary">{t('support.notSentAnyMore')}</Typography>
          <Box sx={{ p: 2, border: 1, borderColor: 'divider', borderRadius: 1.5 }}>
            <MessageText html={draft} />
          </Box>
          <AppButton className="main-btn-primary" style={{ justifySelf: 'start' }} onClick={writeNewTicket}>
            {t('support.copyToNewTicket')}
          </AppButton>
        </Box>
      )}
    </>
  );
};
