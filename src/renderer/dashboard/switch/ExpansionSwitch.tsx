import Switch from '@mui/material/Switch';
import Tooltip from '@mui/material/Tooltip';
import { useShared } from '../../foundation/storeHooks.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import { useExpansionControl } from './expansionControl.ts';

export const ExpansionSwitch = () => {
  const t = useTranslate();
  const { click } = useExpansionControl();
  const on = useShared((state) => state.generalReducer.watchResources);
  return (
    <Tooltip title={on ? '' : t('header.clickSwitchToActivate')}>
      <Switch
        checked={on}
        onChange={() => void click()}
        slotProps={{ input: { 'aria-label': t('header.activateTandrivel') } }}
      />
    </Tooltip>
  );
};
