import Add from '@mui/icons-material/Add';
import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import List from '@mui/material/List';
import ListItem from '@mui/material/ListItem';
import ListItemButton from '@mui/material/ListItemButton';
import ListItemText from '@mui/material/ListItemText';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { VariableChoice } from '#shared/records.ts';
import { CHOICE_LIMITS } from '#shared/snippet/choices/choiceLimits.ts';

interface Props {
  options: VariableChoice['options'];
  selected: number;
  onSelect(index: number): void;
  onRemove(index: number): void;
  onAdd(): void;
}

/** The options of a choice list, to go to each of them. */
export const ChoiceOptionList = ({ options, selected, onSelect, onRemove, onAdd }: Props) => {
  const t = useTranslate();
  return (
    <Box sx={{ flex: 'none', width: 240 }}>
      {/* With room for the ring around what has the keyboard. */}
      <List dense sx={{ m: -0.5, p: 0.5, maxHeight: '46vh', overflowY: 'auto', scrollbarWidth: 'thin' }}>
        {options.map(({ label }, index) => (
          <ListItem
            // biome-ignore lint/suspicious/noArrayIndexKey: an option has no other identity while it is written
            key={index}
            disablePadding
            secondaryAction={
              <IconButton
                edge="end"
                size="small"
                aria-label={t('manageResources.removeOption')}
                disabled={options.length === 1}
                onClick={() => onRemove(index)}
              >
                <Close />
              </IconButton>
            }
          >
            <ListItemButton selected={index === selected} onClick={() => onSelect(index)}>
              <ListItemText
                primary={label.trim() || t('manageResources.choiceOptionUntitled', { n: index + 1 })}
                slotProps={{ primary: { noWrap: true, dir: 'auto' } }}
                sx={{ opacity: label.trim() ? 1 : 0.65 }}
              />
            </ListItemButton>
          </ListItem>
        ))}
      </List>
      <Button
        size="small"
        startIcon={<Add />}
        disabled={options.length >= CHOICE_LIMITS.maxOptions}
        onClick={onAdd}
        sx={{ mt: 1 }}
      >
        {t('manageResources.addOption')}
      </Button>
    </Box>
  );
};
