import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { ask } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SwitchRow } from '#renderer/ui/form/SettingsRow.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import { useChosen } from '#renderer/ui/form/useChosen.ts';
import { isInlineSteerableCategory, isTriggerBasedOnlyActivation } from '#shared/activationModes.ts';
import type { SuggestFlags } from '#shared/records.ts';
import { useExpansionReadiness } from '../health/useExpansionReadiness.ts';
import { changeSuggestFlags, readSuggestFlags } from './suggestFlags.ts';
import {
  RecallTuningControl,
  SuggestFineTuneControl,
  SuggestLevelControl,
  TuningSection,
} from './TuningControls.tsx';

const useSavings = () => {
  const [savings, setSavings] = useState({ accepts: 0, chars: 0 });
  useEffect(() => {
    void ask('readSuggestSavings').then((answer) => answer && setSavings(answer));
  }, []);
  return savings;
};

interface Props {
  /** The screen's name in usage reports. */
  source: string;
  title: string;
  lead?: string;
}

/** Why suggestions can't work now, if so. */
const useObstacle = (): 'hotkeyModeNote' | 'steeredNote' | null => {
  const mode = useShared((state) => state.usersReducer.user?.triggersState?.activationMode);
  const { category } = useExpansionReadiness();
  if (!isInlineSteerableCategory(category)) return 'steeredNote';
  return isTriggerBasedOnlyActivation(mode) ? 'hotkeyModeNote' : null;
};

/** Everything about suggestions while typing, for a screen of settings. Each change is saved at once. */
export const SuggestionSettings = ({ source, title, lead }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const savings = useSavings();
  const obstacle = useObstacle();
  const [flags, choose] = useChosen(readSuggestFlags(user));

  const save = (change: Partial<SuggestFlags>) => {
    choose(change);
    void changeSuggestFlags(dispatch, user, change);
  };
  const tuning = {
    tuning: flags.tuning,
    source,
    onChange: (next: SuggestFlags['tuning']) => save({ tuning: next }),
  };
  return (
    <SettingsSection title={title} lead={lead}>
      {obstacle && (
        <Typography role="note" sx={{ py: 1.5 }}>
          {t(`triggers.aiTyping.${obstacle}`)}
        </Typography>
      )}
      <TuningSection title={t('triggers.aiTyping.sectionSuggest')}>
        <SwitchRow
          label={t('triggers.aiTyping.suggestionsToggle')}
          help={t('triggers.aiTyping.suggestionsHelper')}
          checked={flags.suggestions}
          onChange={(suggestions) => save({ suggestions })}
        />
        <SuggestLevelControl {...tuning} />
        <SuggestFineTuneControl {...tuning} />
      </TuningSection>
      <TuningSection title={t('triggers.aiTyping.sectionRecall')}>
        <SwitchRow
          label={t('tutorialModal.recall.desc')}
          ariaLabel={t('triggers.aiTyping.sectionRecall')}
          checked={flags.recall}
          onChange={(recall) => save({ recall })}
        />
        <RecallTuningControl {...tuning} />
      </TuningSection>
      <TuningSection title={t('triggers.aiTyping.sectionDiscover')}>
        <SwitchRow
          label={t('profile.phraseDiscovery')}
          help={t('profile.phraseDiscoveryTooltip')}
          checked={flags.phraseDiscovery}
          disabled={!flags.suggestions}
          onChange={(phraseDiscovery) => save({ phraseDiscovery })}
        />
      </TuningSection>
      {savings.accepts > 0 && (
        <Typography color="textSecondary" sx={{ py: 1.5 }}>
          {t('triggers.aiTyping.savingsLine', { count: savings.accepts, chars: savings.chars })}
        </Typography>
      )}
    </SettingsSection>
  );
};
