import Switch from '@mui/material/Switch';
import Tooltip from '@mui/material/Tooltip';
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
    <Tooltip title={on ? '' : t('header.clickSwitchToActivate')}>
      <Switch
        checked={on}
        onChange={() => void control.click()}
        slotProps={{ input: { 'aria-label': t('header.activateTandrivel') } }}
      />
    </Tooltip>
  );
};
