import type { ReactNode } from 'react';
import { platformColour } from './downloadDays.ts';

/** A platform's colour before its name. */
export const PlatformSwatch = ({ platform, children }: { platform: string; children: ReactNode }) => (
  <span style={{ display: 'inline-flex', alignItems: 'center', gap: '0.7rem' }}>
    <span
      aria-hidden
      style={{ width: 10, height: 10, borderRadius: 3, backgroundColor: platformColour(platform) }}
    />
    {children}
  </span>
);
