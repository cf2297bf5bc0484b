import MyLocation from '@mui/icons-material/MyLocation';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import InputAdornment from '@mui/material/InputAdornment';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import Tooltip from '@mui/material/Tooltip';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { Answers, FillInField, FillInForm } from './fillInForm.ts';

interface Props {
  form: FillInForm;
  answers: Answers;
  /** After a try to send, fields that are still open are marked. */
  tried: boolean;
  onAnswer(answers: Answers): void;
  /** Shows where in the text a field stands. */
  onReveal(name: string): void;
}

const optionOf = (value: unknown): number | null => {
  const index = value === '' ? -1 : Number(value);
  return Number.isInteger(index) && index >= 0 ? index : null;
};

/** A name that is cut stands whole in a tooltip. */
const labelOf = (key: string) => ({ dir: 'auto', title: key, sx: { textAlign: 'left' } });

/** One entry for each field, in order. */
export const FillInFields = ({ form, answers, tried, onAnswer, onReveal }: Props) => {
  const t = useTranslate();

  const choice = ({ key, choice }: FillInField) => {
    const pick = answers.picks[key] ?? null;
    const isMissing = tried && pick === null;
    return (
      <TextField
        key={key}
        select
        fullWidth
        label={`[#${key}#]`}
        value={pick ?? ''}
        error={isMissing}
        helperText={isMissing && t('replacementsWindow.choiceRequired')}
        onChange={({ target }) =>
          onAnswer({ ...answers, picks: { ...answers.picks, [key]: optionOf(target.value) } })
        }
        slotProps={{
          inputLabel: labelOf(key),
          select: {
            displayEmpty: true,
            notched: false,
            renderValue: (value) =>
              choice?.options[optionOf(value) ?? -1]?.label ?? (
                <Box component="span" sx={{ color: 'text.secondary' }}>
                  {t('replacementsWindow.choicePlaceholder')}
                </Box>
              ),
            // As wide as the field; long texts take a second line.
            MenuProps: { slotProps: { paper: { sx: { maxWidth: 0, maxHeight: '50vh' } } } },
          },
        }}
      >
        {choice?.options.map(({ label }, index) => (
          <MenuItem key={label} value={index} dir="auto" sx={{ whiteSpace: 'normal' }}>
            {label}
          </MenuItem>
        ))}
      </TextField>
    );
  };

  const text = ({ key, name }: FillInField) => {
    const value = answers.values[key] ?? '';
    return (
      <TextField
        key={key}
        fullWidth
        label={`[#${key}#]`}
        value={value}
        onChange={({ target }) =>
          onAnswer({ ...answers, values: { ...answers.values, [key]: target.value } })
        }
        slotProps={{
          inputLabel: labelOf(key),
          htmlInput: { dir: 'auto' },
          input: {
            endAdornment: !value && form.type !== 'terminal' && (
              <InputAdornment position="end">
                <Tooltip title={t('replacementsWindow.clickToScrollToIt')}>
                  <IconButton
                    size="small"
                    edge="end"
                    aria-label={t('replacementsWindow.clickToScrollToIt')}
                    onClick={() => onReveal(name)}
                  >
                    <MyLocation />
                  </IconButton>
                </Tooltip>
              </InputAdornment>
            ),
          },
        }}
      />
    );
  };

  return form.fields.map((field) => (field.choice ? choice(field) : text(field)));
};
