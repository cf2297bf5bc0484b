import { aiReducer } from '#renderer/foundation/slices/aiReducer.ts';
import { creditsReducer } from '#renderer/foundation/slices/creditsReducer.ts';
import { createWindowStore, sharedSlices } from '#renderer/foundation/store.ts';

export const createCommandWindowStore = () =>
  createWindowStore({ ...sharedSlices, aiReducer, creditsReducer });

export type CommandWindowSlices = ReturnType<ReturnType<typeof createCommandWindowStore>['getState']>;
