/** The controls that say how eager the suggestions are. They keep nothing: their owner saves each change. */
import ExpandMore from '@mui/icons-material/ExpandMore';
import Tune from '@mui/icons-material/Tune';
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import Typography from '@mui/material/Typography';
import { type ReactNode, useId, useState } from 'react';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { Segments } from '#renderer/ui/form/Segments.tsx';
import { SettingsRow, SwitchRow } from '#renderer/ui/form/SettingsRow.tsx';
import {
  MIN_LETTERS_RANGE,
  normalizeTuning,
  presetOf,
  RECALL_WORDS_RANGE,
  SUGGEST_LEVELS,
  SUGGEST_PRESETS,
  type SuggestTuning,
} from '#shared/suggest/suggestTuning.ts';

interface TuningProps {
  tuning: unknown;
  onChange(tuning: SuggestTuning): void;
  /** The screen's name in usage reports. */
  source: string;
}

type Kind = 'level' | 'recallWords' | 'letters' | 'content';

const useTuning = ({ tuning, onChange, source }: TuningProps) => {
  const current = normalizeTuning(tuning);
  const apply = (change: Partial<SuggestTuning>, how: Kind) => {
    const next = normalizeTuning({ ...current, ...change });
    onChange(next);
    const { minLetters, matchContent, recallMinWords } = next;
    const level = presetOf(next) ?? 'custom';
    track('suggest_tuning_changed', { source, how, level, minLetters, matchContent, recallMinWords });
  };
  return { current, level: presetOf(current) ?? ('custom' as const), apply };
};

interface SectionProps {
  title: string;
  badge?: string;
  children: ReactNode;
}

export const TuningSection = ({ title, badge, children }: SectionProps) => {
  const id = useId();
  return (
    <Box component="section" aria-labelledby={id} sx={{ py: 1.5 }}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        <Typography id={id} component="h3" sx={{ fontWeight: 700 }}>
          {title}
        </Typography>
        {badge && <Chip label={badge} size="small" color="primary" />}
      </Box>
      {children}
    </Box>
  );
};

export const SuggestLevelControl = (props: TuningProps) => {
  const t = useTranslate();
  const { current, level, apply } = useTuning(props);
  const levels = SUGGEST_LEVELS.map((value) => ({ value, name: t(`triggers.aiTyping.tuning.${value}`) }));
  const custom = { value: 'custom' as const, name: t('triggers.aiTyping.tuning.custom'), disabled: true };
  const values = { letters: current.minLetters, words: current.recallMinWords };
  return (
    <SettingsRow
      label={t('triggers.aiTyping.tuning.label')}
      help={<span aria-live="polite">{t(`triggers.aiTyping.tuning.${level}Helper`, values)}</span>}
    >
      {() => (
        <Segments
          label={t('triggers.aiTyping.tuning.label')}
          segments={level === 'custom' ? [...levels, custom] : levels}
          selected={level}
          onChoose={(chosen) => chosen !== 'custom' && apply(SUGGEST_PRESETS[chosen], 'level')}
        />
      )}
    </SettingsRow>
  );
};

export const RecallTuningControl = (props: TuningProps) => {
  const t = useTranslate();
  const { current, apply } = useTuning(props);
  const label = t('triggers.aiTyping.tuning.recallWordsLabel');
  return (
    <SettingsRow
      label={label}
      help={t('triggers.aiTyping.tuning.recallHelper', { n: current.recallMinWords })}
    >
      {() => (
        <Segments
          label={label}
          segments={RECALL_WORDS_RANGE.map((value) => ({
            value,
            name: t('triggers.aiTyping.tuning.wordsUnit', { n: value }),
          }))}
          selected={current.recallMinWords}
          onChoose={(recallMinWords) => apply({ recallMinWords }, 'recallWords')}
        />
      )}
    </SettingsRow>
  );
};

export const SuggestFineTuneControl = (props: TuningProps) => {
  const t = useTranslate();
  const { current, apply } = useTuning(props);
  const [open, setOpen] = useState(false);
  const panel = useId();
  const label = t('triggers.aiTyping.tuning.lettersLabel');
  return (
    <Box sx={{ py: 1 }}>
      <AppButton
        className="main-btn-secondary"
        icon={<Tune />}
        aria-expanded={open}
        aria-controls={panel}
        onClick={() => setOpen(!open)}
      >
        {t('triggers.aiTyping.tuning.fineTune')}
        <ExpandMore sx={{ transform: open ? 'rotate(180deg)' : 'none' }} />
      </AppButton>
      <Box id={panel} hidden={!open}>
        {open && (
          <>
            <SettingsRow label={label}>
              {() => (
                <Segments
                  label={label}
                  segments={MIN_LETTERS_RANGE.map((value) => ({
                    value,
                    name: t('triggers.aiTyping.tuning.lettersUnit', { n: value }),
                  }))}
                  selected={current.minLetters}
                  onChoose={(minLetters) => apply({ minLetters }, 'letters')}
                />
              )}
            </SettingsRow>
            <SwitchRow
              label={t('triggers.aiTyping.tuning.contentLabel')}
              checked={current.matchContent}
              onChange={(matchContent) => apply({ matchContent }, 'content')}
            />
          </>
        )}
      </Box>
    </Box>
  );
};
