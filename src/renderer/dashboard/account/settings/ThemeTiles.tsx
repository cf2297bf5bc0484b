import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Typography from '@mui/material/Typography';
import type { KeyboardEvent } from 'react';
import { settingsActions } from '#renderer/foundation/actions/settingsActions.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask, tell } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { accentColor } from '#renderer/ui/theme.ts';
import type { TextIn } from '#shared/translationTable.ts';
import { useSaveSetting } from './useSaveSetting.ts';

type Choice = 'dark' | 'light' | 'system';
const CHOICES: readonly { value: Choice; text: TextIn<'profile'>; name: string }[] = [
  { value: 'dark', text: 'themeDark', name: 'dark theme selected' },
  { value: 'light', text: 'themeLight', name: 'light theme selected' },
  { value: 'system', text: 'themeSystem', name: 'system theme (follows OS) selected' },
];

const SKETCHES = {
  dark: { page: '#1c1e22', line: '#5b6570' },
  light: { page: '#ffffff', line: '#b9c1c9' },
};

/** A page in small: category, heading, picture and excerpt, with rules between them. */
const Sketch = ({ theme }: { theme: keyof typeof SKETCHES }) => {
  const { page, line } = SKETCHES[theme];
  const text = (widths: string[], height: number) =>
    widths.map((width) => (
      <Box
        key={width}
        sx={{ width, height, borderRadius: 1, bgcolor: line, opacity: height < 4 ? 0.7 : 1 }}
      />
    ));
  const rule = <Box sx={{ height: '1px', bgcolor: line, opacity: 0.5 }} />;
  return (
    <Box sx={{ flex: 1, display: 'flex', flexDirection: 'column', gap: '4px', p: 1, bgcolor: page }}>
      {text(['30%'], 3)}
      {text(['90%', '70%'], 5)}
      {rule}
      <Box sx={{ flexGrow: 1, aspectRatio: '16 / 9', borderRadius: 0.4, bgcolor: line, opacity: 0.5 }} />
      {rule}
      {text(['100%', '95%', '60%'], 3)}
    </Box>
  );
};

export const ThemeTiles = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const save = useSaveSetting();
  const active = useShared((state) => state.settings.activeTheme);
  const followsSystem = useShared((state) => state.usersReducer.user?.isSystemTheme === true);
  const chosen: Choice = followsSystem ? 'system' : active;

  const choose = async (value: Choice) => {
    if (value === chosen) return;
    const theme = value === 'system' ? ((await ask('getSystemTheme')) ?? 'dark') : value;
    dispatch(settingsActions.setTheme(theme));
    authService.setLocalStorageItem('theme', theme);
    tell('forwardThemeChange', theme);
    // The account keeps "system", which means something else on another day.
    await save({ theme: value as typeof theme });
  };
  const moveWithArrows = (event: KeyboardEvent<HTMLElement>) => {
    const step = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const at = CHOICES.findIndex(({ value }) => value === chosen);
    const next = (at + step + CHOICES.length) % CHOICES.length;
    event.currentTarget.querySelectorAll<HTMLElement>('[role="radio"]')[next]?.focus();
    void choose(CHOICES[next]!.value);
  };

  return (
    <Box sx={{ py: 1.5 }}>
      <Typography id="theme-tiles">{t('profile.appearance')}</Typography>
      <Box
        role="radiogroup"
        aria-labelledby="theme-tiles"
        onKeyDown={moveWithArrows}
        sx={{ display: 'flex', flexWrap: 'wrap', gap: 2, mt: 1 }}
      >
        {CHOICES.map(({ value, text, name }) => {
          const isChosen = value === chosen;
          return (
            <ButtonBase
              key={value}
              role="radio"
              aria-label={name}
              aria-checked={isChosen}
              tabIndex={isChosen ? 0 : -1}
              onClick={() => void choose(value)}
              sx={{
                display: 'grid',
                gridTemplateRows: '1fr auto',
                alignItems: 'stretch',
                gap: 0.75,
                borderRadius: '12px',
                typography: 'body2',
                '&:hover > span': { color: 'text.primary' },
              }}
            >
              <Box
                aria-hidden
                sx={{
                  display: 'flex',
                  width: 120,
                  overflow: 'hidden',
                  border: 2,
                  borderColor: isChosen ? 'primary.main' : 'divider',
                  borderRadius: '12px',
                }}
              >
                {value !== 'light' && <Sketch theme="dark" />}
                {value !== 'dark' && <Sketch theme="light" />}
              </Box>
              <Box
                component="span"
                sx={isChosen ? { color: accentColor, fontWeight: 700 } : { color: 'text.secondary' }}
              >
                {t(`profile.${text}`)}
              </Box>
            </ButtonBase>
          );
        })}
      </Box>
    </Box>
  );
};
