/** Chooses whether triggers expand as they are typed or by a hotkey, and shows at once what that looks like. */
import RadioButtonChecked from '@mui/icons-material/RadioButtonChecked';
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked';
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import type { KeyboardEvent } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { Segments } from '#renderer/ui/form/Segments.tsx';
import { SwitchRow } from '#renderer/ui/form/SettingsRow.tsx';
import type { ActivationMode } from '#shared/records.ts';
import type { TextIn } from '#shared/translationTable.ts';
import type { Activation } from './saveTriggers.ts';
import { TriggerBadge } from './TriggerCard.tsx';
import {
  HotkeyTypingDemo,
  HotkeyTypingDemoRtl,
  InlineTypingDemo,
  InlineTypingDemoRtl,
} from './TypingDemos.tsx';

export interface Keyboard {
  /** Expansion while typing can't work on this keyboard. */
  inlineUnavailable: boolean;
  /** The keyboard composes text by an input method. */
  inputMethod: boolean;
  rightToLeft: boolean;
  /** The sign that a trigger begins with. */
  prefix: string;
  /** A greeting that can be typed on it. */
  demoWord: string;
}

interface Props {
  activation: Activation;
  keyboard: Keyboard;
  hotkeyParts: readonly string[];
  onMode(mode: ActivationMode): void;
  onChange(change: Partial<Activation>): void;
}

interface CardProps {
  title: string;
  text: string;
  badge?: { label: string; severity: 'success' | 'warning' } | false;
  selected: boolean;
  /** Why this mode can't be chosen. */
  unavailable?: string | false;
  onChoose(): void;
}

const ModeCard = ({ title, text, badge, selected, unavailable, onChoose }: CardProps) => (
  <Tooltip title={unavailable || ''} describeChild>
    <ButtonBase
      role="radio"
      aria-checked={selected}
      aria-disabled={Boolean(unavailable) || undefined}
      tabIndex={selected ? 0 : -1}
      onClick={() => !unavailable && onChoose()}
      sx={{
        display: 'flex',
        flexDirection: 'column',
        alignItems: 'stretch',
        justifyContent: 'flex-start',
        flex: '1 1 240px',
        p: 2,
        textAlign: 'left',
        border: 2,
        borderColor: selected ? 'primary.main' : 'divider',
        borderRadius: '16px',
        opacity: unavailable ? 0.55 : 1,
        cursor: unavailable ? 'default' : 'pointer',
        '&:hover': unavailable ? {} : { bgcolor: 'action.hover' },
      }}
    >
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1, minHeight: 24, mb: 0.5 }}>
        {selected ? <RadioButtonChecked color="primary" /> : <RadioButtonUnchecked color="disabled" />}
        <Typography component="span" sx={{ fontWeight: 700, flex: 1 }}>
          {title}
        </Typography>
        {badge && <TriggerBadge {...badge} />}
      </Box>
      <Typography component="span" color="textSecondary">
        {text}
      </Typography>
    </ButtonBase>
  </Tooltip>
);

export const ActivationModeSwitch = ({ activation, keyboard, hotkeyParts, onMode, onChange }: Props) => {
  const t = useTranslate();
  const tMode = (key: TextIn<'triggers.activationMode'>) => t(`triggers.activationMode.${key}`);
  const { inlineUnavailable, inputMethod, rightToLeft, prefix, demoWord } = keyboard;
  // What works here, whatever is stored: nothing is saved only because of the keyboard.
  const inline = activation.activationMode === 'inline' && !inlineUnavailable;
  const { inlineExpansionStyle: style, inlineExpandOnPunctuation: punctuation } = activation;
  const recommended = { label: tMode('inline.recommendedBadge'), severity: 'success' } as const;

  const moveWithArrows = (event: KeyboardEvent<HTMLElement>) => {
    if (!event.key.startsWith('Arrow') || inlineUnavailable) return;
    event.preventDefault();
    onMode(inline ? 'hotkey' : 'inline');
    event.currentTarget.querySelector<HTMLElement>('[aria-checked="false"]')?.focus();
  };

  return (
    <Box sx={{ display: 'grid', gap: 2, pt: 1, pb: 1.5 }}>
      <Box
        role="radiogroup"
        aria-label={tMode('title')}
        onKeyDown={moveWithArrows}
        sx={{ display: 'flex', flexWrap: 'wrap', gap: 2 }}
      >
        <ModeCard
          title={tMode('inline.label')}
          text={tMode('inline.cardDesc')}
          selected={inline}
          badge={
            inlineUnavailable ? { label: tMode('inlineUnavailableBadge'), severity: 'warning' } : recommended
          }
          unavailable={inlineUnavailable && tMode('inlineNoPrefixUnsupported')}
          onChoose={() => onMode('inline')}
        />
        <ModeCard
          title={tMode('hotkey.label')}
          text={tMode('hotkey.cardDesc')}
          selected={!inline}
          badge={inlineUnavailable && recommended}
          onChoose={() => onMode('hotkey')}
        />
      </Box>
      {inline && (
        <Box>
          <Typography sx={{ mb: 0.75 }}>{tMode('bareStyleLabel')}</Typography>
          <Segments
            label={tMode('bareStyleLabel')}
            segments={[
              { value: 'instant', name: tMode('styleInstant') },
              { value: 'delimiter', name: tMode('styleDelimiter') },
            ]}
            selected={style}
            onChoose={(next) => next !== style && onChange({ inlineExpansionStyle: next })}
          />
          <Typography variant="caption" component="p" color="textSecondary" sx={{ m: 0, mt: 0.75 }}>
            {tMode(style === 'delimiter' ? 'bareStyleHelperDelimiter' : 'bareStyleHelperInstant')}
          </Typography>
          {style === 'delimiter' && (
            <SwitchRow
              label={tMode('punctuationLabel')}
              help={tMode('punctuationHelper')}
              checked={punctuation}
              onChange={(on) => onChange({ inlineExpandOnPunctuation: on })}
            />
          )}
        </Box>
      )}
      <Box sx={{ maxWidth: 460 }}>
        {!inline && rightToLeft && <HotkeyTypingDemoRtl hotkeyParts={hotkeyParts} />}
        {!inline && !rightToLeft && <HotkeyTypingDemo hotkeyParts={hotkeyParts} />}
        {inline && inputMethod && (
          <Typography role="note" sx={{ mb: 1 }}>
            {tMode('inlineCjkNote')}
          </Typography>
        )}
        {inline && rightToLeft && <InlineTypingDemoRtl prefix={prefix} />}
        {inline && !rightToLeft && <InlineTypingDemo trigger={prefix + demoWord} />}
      </Box>
    </Box>
  );
};
