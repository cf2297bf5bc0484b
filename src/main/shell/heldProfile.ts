import type { SessionProfile } from '#shared/records.ts';

/** The account record that the dashboard handed over last; empty while nobody is signed in. */
let held: SessionProfile | undefined;

export const heldProfile = (): SessionProfile | undefined => held;

export const holdProfile = (profile: SessionProfile): void => {
  held = profile;
};

export const isSignedIn = (): boolean => held !== undefined && Object.keys(held).length > 0;
