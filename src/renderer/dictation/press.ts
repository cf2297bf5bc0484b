import { getSpeechCreditSelection } from '../credits/speechCreditSource.ts';

/** What is known of the key that is held, or was held last. */
export interface Press {
  held: boolean;
  downAt: number;
  /** How long the key was held, as the main process measured it; 0 while it is down. */
  lastHoldMs: number;
  /** Who pays, as chosen when the session began. */
  payer: ReturnType<typeof getSpeechCreditSelection>;
}

export const newPress = (): Press => ({
  held: false,
  downAt: 0,
  lastHoldMs: 0,
  payer: getSpeechCreditSelection(),
});
