import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import { useEffect, useState } from 'react';
import {
  getResultHistoryRetention,
  RESULT_HISTORY_RETENTION_OPTIONS,
  setResultHistoryRetention,
} from '#renderer/ai/resultHistory.ts';
import { AICreditsCardWrapper } from '#renderer/credits/AICreditsCard.tsx';
import { SpeechSettings } from '#renderer/dashboard/ai/speech/SpeechSettings.tsx';
import { SuggestionSettings } from '#renderer/dashboard/expansion/triggers/SuggestionSettings.tsx';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SettingsRow } from '#renderer/ui/form/SettingsRow.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import type { ResultRetention } from '#shared/records.ts';
import { CardColumns } from './CardColumns.tsx';

const ResultRetentionField = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [kept, setKept] = useState<ResultRetention>('off');
  useEffect(() => void getResultHistoryRetention().then(setKept), []);
  const choose = async (retention: ResultRetention) => {
    try {
      setKept(await setResultHistoryRetention(retention));
      dispatch(setSnackbarMessage(t('profile.autosaveSaved'), 'success'));
    } catch {
      dispatch(setSnackbarMessage(t('profile.autosaveFailed'), 'error'));
    }
  };
  return (
    <SettingsRow
      label={t('profile.resultHistoryRetention')}
      help={t('profile.resultHistoryRetentionTooltip')}
    >
      {({ labelId }) => (
        <TextField
          select
          value={kept}
          onChange={({ target }) => void choose(target.value as ResultRetention)}
          sx={{ width: 200 }}
          slotProps={{ select: { labelId } }}
        >
          {RESULT_HISTORY_RETENTION_OPTIONS.map((option) => (
            <MenuItem key={option} value={option}>
              {t(`usage.retention.${option}`)}
            </MenuItem>
          ))}
        </TextField>
      )}
    </SettingsRow>
  );
};

export const AiSettings = () => {
  const t = useTranslate();
  return (
    <CardColumns
      left={
        <>
          <AICreditsCardWrapper />
          <SpeechSettings />
          <SettingsSection title={t('profile.groups.aiResults')}>
            <ResultRetentionField />
          </SettingsSection>
        </>
      }
      right={<SuggestionSettings source="settings" title={t('profile.groups.suggestRecall')} />}
    />
  );
};
