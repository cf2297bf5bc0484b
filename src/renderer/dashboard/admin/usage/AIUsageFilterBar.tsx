import Box from '@mui/material/Box';
import FormControlLabel from '@mui/material/FormControlLabel';
import MenuItem from '@mui/material/MenuItem';
import Switch from '@mui/material/Switch';
import TextField from '@mui/material/TextField';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { TextIn } from '#shared/translationTable.ts';
import type { AIUsageFilters } from './aiUsageQuery.ts';
import { featureSign } from './aiUsageTexts.ts';
import { UserPicker } from './UserPicker.tsx';

type Text = TextIn<'adminDashboard.aiUsage'>;
type Options = readonly (readonly [value: string, name: Text])[];

/** An empty choice would show nothing. */
const ALL = 'all';

const FEATURES = [
  [ALL, 'allFeatures'],
  ['whisper', 'whisper'],
  ['ai_chat', 'aiChat'],
  ['ai_command', 'aiCommand'],
  ['ai_enhance', 'aiEnhance'],
] as const;
const DATE_FIELDS = [
  ['created_at', 'createdAt'],
  ['updated_at', 'updatedAt'],
] as const;
const RANGES = [
  ['1h', 'lastHour'],
  ['24h', 'last24h'],
  ['7d', 'last7d'],
  ['30d', 'last30d'],
  ['custom', 'customRange'],
  ['all', 'allTime'],
] as const;

interface Props {
  filters: AIUsageFilters;
  onFilter(change: Partial<AIUsageFilters & { orderBy: string; orderDirection: 'desc' }>): void;
}

export const AIUsageFilterBar = ({ filters, onFilter }: Props) => {
  const t = useTranslate();
  const text = (name: Text) => t(`adminDashboard.aiUsage.${name}`);
  const choice = (
    label: Text,
    value: string,
    options: Options,
    onChoose: (value: string) => void,
    sign: (value: string) => string = () => '',
  ) => (
    <TextField
      select
      id={`usage-${label}`}
      label={text(label)}
      value={value}
      onChange={({ target }) => onChoose(target.value)}
      sx={{ flex: '1 1 150px' }}
    >
      {options.map(([option, name]) => (
        <MenuItem key={option} value={option}>
          {sign(option)}
          {text(name)}
        </MenuItem>
      ))}
    </TextField>
  );
  const day = (label: Text, field: 'startDay' | 'endDay') => (
    <TextField
      type="date"
      id={`usage-${field}`}
      label={text(label)}
      value={filters[field]}
      onChange={({ target }) => onFilter({ [field]: target.value, range: 'custom' })}
      sx={{ flex: '0 1 150px' }}
    />
  );

  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'end', gap: 1.5, mb: 1.5 }}>
      <UserPicker user={filters.user} onChoose={(user) => onFilter({ user })} />
      {choice(
        'featureType',
        filters.feature || ALL,
        FEATURES,
        (feature) => onFilter({ feature: feature === ALL ? '' : feature }),
        (feature) => (feature !== ALL ? `${featureSign(feature)} ` : ''),
      )}
      {choice('dateFilter', filters.dateField, DATE_FIELDS, (field) => {
        const dateField = field as AIUsageFilters['dateField'];
        onFilter({ dateField, orderBy: dateField, orderDirection: 'desc' });
      })}
      {choice('quickRange', filters.range, RANGES, (range) =>
        onFilter({ range: range as AIUsageFilters['range'] }),
      )}
      {day('startDate', 'startDay')}
      {day('endDate', 'endDay')}
      <FormControlLabel
        control={
          <Switch
            checked={filters.unconfirmedOnly}
            onChange={({ target }) => onFilter({ unconfirmedOnly: target.checked })}
          />
        }
        label={text('unconfirmedOnly')}
        sx={{ gap: 1, m: 0, minHeight: 40 }}
      />
    </Box>
  );
};
