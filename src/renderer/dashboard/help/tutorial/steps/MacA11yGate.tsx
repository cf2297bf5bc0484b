/** On a Mac nothing expands without the Accessibility permission: this waits for it in the welcome's place. */
import AccessibilityNew from '@mui/icons-material/AccessibilityNew';
import Check from '@mui/icons-material/Check';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useEffect, useRef, useState } from 'react';
import { MacA11ySteps } from '#renderer/dashboard/expansion/permissions/MacA11ySteps.tsx';
import { ask, request } from '#renderer/foundation/bridge.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import type { Translate } from '#shared/translate.ts';

const READ_MS = 1000;
const RAISE_AFTER_MS = 800;

interface Props {
  t: Translate;
  granted: boolean;
  /** `arrived`: the permission came while the user was looking at the gate. */
  onGranted(arrived: boolean): void;
  onRevoked(): void;
  onOpenSettings?: () => void;
}

export const MacA11yGate = ({ t, granted, onGranted, onRevoked, onOpenSettings }: Props) => {
  const [hasArrived, setArrived] = useState(false);
  const last = useRef<boolean | null>(null);

  useEffect(() => {
    let isGone = false;
    let issued = 0;
    let applied = 0;
    const read = async () => {
      issued += 1;
      const mine = issued;
      const now = await request('queryAccessibilityTrust').catch(() => null);
      // A slow answer may come after a newer one.
      if (isGone || mine < applied || typeof now !== 'boolean') return;
      applied = mine;
      const before = last.current;
      last.current = now;
      if (now && before === false) {
        track('accessibility_granted_after_prompt', { source: 'tutorial_gate' });
        setArrived(true);
        setTimeout(() => void ask('raiseMainWindow'), RAISE_AFTER_MS);
      }
      if (now && before !== true) onGranted(before === false);
      if (!now && before === true) {
        track('accessibility_denied', { source: 'revoked_in_tutorial_gate' });
        setArrived(false);
        onRevoked();
      }
    };
    void read();
    const timer = setInterval(() => void read(), READ_MS);
    return () => {
      isGone = true;
      clearInterval(timer);
    };
  }, [onGranted, onRevoked]);

  if (granted) {
    return hasArrived ? (
      <Typography
        role="status"
        variant="h5"
        component="p"
        sx={{ display: 'flex', justifyContent: 'center', gap: 1, m: 0 }}
      >
        <Check aria-hidden color="success" />
        {t('accessibility.youreAllSet')}
      </Typography>
    ) : null;
  }
  return (
    <Box sx={{ maxWidth: 620, mx: 'auto', '& ol': { my: 1.5 }, '& p': { textWrap: 'pretty' } }}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5 }}>
        <AccessibilityNew aria-hidden sx={{ color: 'primary.main', fontSize: '3.2rem' }} />
        <Typography id="tutorial-title" variant="h5" component="h2">
          {t('accessibility.settingsRequired')}
        </Typography>
      </Box>
      <Typography component="p" color="textSecondary" sx={{ mt: 1, mb: 0 }}>
        {t('accessibility.whyNeeded')}
      </Typography>
      <MacA11ySteps t={t} {...(onOpenSettings && { onOpenSettings })} />
      <Typography variant="caption" component="p" color="textSecondary" sx={{ mt: 1.5, mb: 0 }}>
        {t('accessibility.privacyNote')}
      </Typography>
    </Box>
  );
};
