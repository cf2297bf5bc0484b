/** Where the product is reviewed; a deployment names its own pages. */
import type { TextKey } from '#shared/translationTable.ts';

const env: Record<string, string | undefined> = import.meta.env ?? {};

export interface ReviewSite {
  key: 'g2' | 'capterra' | 'trustpilot';
  address: string;
  label: TextKey;
}

const SITES: (Omit<ReviewSite, 'address'> & { address?: string })[] = [
  { key: 'g2', address: env.VITE_REVIEW_G2, label: 'reviewPrompt.g2Button' },
  { key: 'capterra', address: env.VITE_REVIEW_CAPTERRA, label: 'reviewPrompt.capterraButton' },
  { key: 'trustpilot', address: env.VITE_REVIEW_TRUSTPILOT, label: 'reviewPrompt.trustpilotButton' },
];

export const reviewSites: readonly ReviewSite[] = SITES.flatMap(({ address, ...site }) =>
  address ? [{ ...site, address }] : [],
);
