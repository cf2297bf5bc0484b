import Switch from '@mui/material/Switch';
import Tooltip from '@mui/material/Tooltip';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { textOr, useTranslate } from '#renderer/foundation/translation.tsx';
import { useExpansionControl } from './expansionControl.ts';

export const ExpansionSwitch = () => {
  const t = useTranslate();
  const { click, warning } = useExpansionControl();
  const on = useShared((state) => state.generalReducer.watchResources);
  const whileOn = warning
    ? textOr(warning.messageKey ?? '', warning.message)
    : t('header.reservedHotkeysWarning');
  const hint = on ? whileOn : t('header.clickSwitchToActivate');
  return (
    <Tooltip title={hint}>
      <Switch
        checked={on}
        color={on && warning ? 'warning' : 'primary'}
        onChange={(_, wanted) => void click(wanted)}
        slotProps={{ input: { 'aria-label': t('header.activateTandrivel') } }}
      />
    </Tooltip>
  );
};
