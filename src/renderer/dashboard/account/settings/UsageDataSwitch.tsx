import { useState } from 'react';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { productTelemetry, track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { getTelemetryConsent, setTelemetryConsent } from '#renderer/foundation/telemetry/telemetryConsent.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SwitchRow } from '#renderer/ui/form/SettingsRow.tsx';
import { useSaveSetting } from './useSaveSetting.ts';

export const UsageDataSwitch = () => {
  const t = useTranslate();
  const save = useSaveSetting();
  const user = useShared((state) => state.usersReducer.user);
  const [shares, setShares] = useState(() => getTelemetryConsent() === 'granted');

  const change = (on: boolean) => {
    setShares(on);
    setTelemetryConsent(on ? 'granted' : 'denied');
    if (on) {
      productTelemetry.initTelemetry();
      productTelemetry.setTelemetryOptOut(false);
      if (user?.id) productTelemetry.identifyUser(user.id, { email: user.email });
      track('profile_telemetry_opt_in_changed', { enabled: true });
    } else {
      productTelemetry.setTelemetryOptOut(true);
    }
    void save({ telemetryConsent: on ? 'granted' : 'denied' });
  };
  return (
    <SwitchRow
      label={t('profile.telemetryOptIn')}
      help={t('profile.telemetryOptInTooltip')}
      ariaLabel={t('profile.telemetryOptInAria')}
      checked={shares}
      onChange={change}
    />
  );
};
