import Box from '@mui/material/Box';
import Switch from '@mui/material/Switch';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { useShared, useWindowStore } from '../../foundation/storeHooks.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import { createExpansionSwitch } from './expansionSwitch.ts';

/** Belongs into the header, once: while it is shown, expansion follows the store's flag. */
export const ExpansionSwitch = () => {
  const t = useTranslate();
  const store = useWindowStore();
  const [control] = useState(() => createExpansionSwitch(store));
  useEffect(control.start, []);
  const on = useShared((state) => state.generalReducer.watchResources);
  return (
    <Tooltip title={t(on ? 'header.reservedHotkeysWarning' : 'header.clickSwitchToActivate')}>
      <Box component="label" sx={{ display: 'flex', alignItems: 'center', gap: 1.5, cursor: 'pointer' }}>
        {!on && (
          <Typography component="span" color="textSecondary" noWrap>
            {t('header.activateTandrivel')}
          </Typography>
        )}
        <Switch
          checked={on}
          onChange={() => void control.click()}
          slotProps={{ input: { 'aria-label': t('header.activateTandrivel') } }}
        />
      </Box>
    </Tooltip>
  );
};
