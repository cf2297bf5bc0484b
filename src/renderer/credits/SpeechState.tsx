import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import type { TextIn, TextKey } from '#shared/translationTable.ts';
import { useSpeechHealth } from './useSpeechHealth.ts';

interface Pill {
  text: TextIn<'profile.aiSpeechState'>;
  color: 'error' | 'warning' | 'default';
  noteKey?: TextKey;
}

type Health = Pick<ReturnType<typeof useSpeechHealth>, 'isOn' | 'link' | 'state' | 'isBlocked'>;

/** Nothing as long as all is well. */
export const pillOf = ({ isOn, link, state, isBlocked }: Health): Pill | null => {
  if (!isOn) return { text: 'disabled', color: 'error', noteKey: 'serverSays.dictationOff' };
  if (isBlocked) return { text: 'blocked', color: 'error' };
  if (state === 'recovering')
    return { text: 'reconnecting', color: 'warning', noteKey: 'profile.aiSpeechRecovering' };
  if (link === 'connected') return null;
  return link === 'connecting'
    ? { text: 'connecting', color: 'warning', noteKey: 'profile.connectingToAiSpeech' }
    : { text: 'offline', color: 'default', noteKey: 'profile.aiSpeechNotConnected' };
};

/** Says why dictation can't run at the moment, and offers what can be done about it. */
export const SpeechState = () => {
  const t = useTranslate();
  const health = useSpeechHealth();
  const { state, isBlocked, retrying, retry } = health;
  const pill = pillOf(health);
  if (!pill) return null;
  return (
    <Box sx={{ py: 1.5 }}>
      <Box sx={{ display: 'flex', alignItems: 'center', justifyContent: 'space-between', gap: 1.5 }}>
        {t('usage.aiSpeech')}
        <Tooltip title={pill.noteKey ? t(pill.noteKey) : ''}>
          <Chip
            size="small"
            variant="outlined"
            color={pill.color}
            label={t(`profile.aiSpeechState.${pill.text}`)}
            tabIndex={pill.noteKey ? 0 : -1}
          />
        </Tooltip>
      </Box>
      {isBlocked && (
        <Box role="status" sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5, mt: 1 }}>
          <Typography sx={{ flex: '1 1 240px' }}>
            {t(state === 'missing' ? 'profile.aiSpeechHelperMissing' : 'profile.aiSpeechBlocked')}
          </Typography>
          <AppButton className="main-btn-secondary" busy={retrying} onClick={() => void retry()}>
            {t(retrying ? 'profile.aiSpeechRetrying' : 'profile.aiSpeechRetry')}
          </AppButton>
        </Box>
      )}
    </Box>
  );
};
