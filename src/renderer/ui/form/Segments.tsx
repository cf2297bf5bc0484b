import Check from '@mui/icons-material/Check';
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import { type KeyboardEvent, useRef } from 'react';

interface Segment<Value> {
  value: Value;
  name: string;
  /** Shown, and not to be chosen. */
  disabled?: boolean;
}

interface Props<Value> {
  label: string;
  segments: readonly Segment<Value>[];
  selected: Value;
  /** Also called for the one that is selected. */
  onChoose(value: Value): void;
}

const STEPS: Record<string, number> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/** A few values side by side, of which one holds. */
export const Segments = <Value extends string | number>({
  label,
  segments,
  selected,
  onChoose,
}: Props<Value>) => {
  const group = useRef<HTMLDivElement>(null);
  const onKeyDown = (event: KeyboardEvent) => {
    const step = Object.hasOwn(STEPS, event.key) ? STEPS[event.key] : undefined;
    const free = segments.filter(({ disabled }) => !disabled);
    if (!step || free.length === 0) return;
    event.preventDefault();
    const at = free.findIndex(({ value }) => value === selected);
    // From a value that can't be chosen the way leads to the nearest end.
    const next = free[at < 0 ? (step > 0 ? 0 : free.length - 1) : (at + step + free.length) % free.length];
    if (!next) return;
    onChoose(next.value);
    group.current?.querySelector<HTMLElement>(`[data-value="${next.value}"]`)?.focus();
  };
  return (
    <Box
      ref={group}
      role="radiogroup"
      aria-label={label}
      onKeyDown={onKeyDown}
      sx={{
        display: 'inline-flex',
        flexWrap: 'wrap',
        border: 1,
        borderColor: 'divider',
        borderRadius: '20px',
        p: '3px',
      }}
    >
      {segments.map(({ value, name, disabled = false }) => {
        const isSelected = value === selected;
        return (
          <ButtonBase
            key={value}
            role="radio"
            data-value={value}
            aria-checked={isSelected}
            aria-disabled={disabled || undefined}
            tabIndex={isSelected ? 0 : -1}
            onClick={() => !disabled && onChoose(value)}
            sx={{
              minHeight: 32,
              px: 1.75,
              gap: 0.5,
              borderRadius: '16px',
              whiteSpace: 'nowrap',
              typography: 'body2',
              cursor: disabled ? 'default' : 'pointer',
              ...(isSelected
                ? { bgcolor: 'action.selected', fontWeight: 700 }
                : { color: 'text.secondary', '&:hover': { bgcolor: 'action.hover' } }),
            }}
          >
            <Check aria-hidden sx={{ fontSize: '1.6rem', display: isSelected ? 'block' : 'none' }} />
            {name}
          </ButtonBase>
        );
      })}
    </Box>
  );
};
