import { useShared } from '#renderer/foundation/storeHooks.ts';

/** A limit that the service sets for this account; 0 when it names none. */
export const useLimit = (name: string): number =>
  Number(useShared((state) => state.usersReducer.user?.appSettings?.[name]) ?? 0);
