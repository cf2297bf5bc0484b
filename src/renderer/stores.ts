/** The slices that each kind of window holds. */
import { useSelector } from 'react-redux';
import { resourceFoldersReducer } from './dashboard/snippets/resourceFoldersReducer.ts';
import { resourcesReducer } from './dashboard/snippets/resourcesReducer.ts';
import { aiCommandsReducer } from './foundation/slices/aiCommandsReducer.ts';
import { aiReducer } from './foundation/slices/aiReducer.ts';
import { creditsReducer } from './foundation/slices/creditsReducer.ts';
import { maintenanceReducer } from './foundation/slices/maintenanceReducer.ts';
import { uploadProgressReducer } from './foundation/slices/uploadProgressReducer.ts';
import { createWindowStore, sharedSlices } from './foundation/store.ts';

export const configureStore = () =>
  createWindowStore({
    ...sharedSlices,
    uploadProgressReducer,
    aiReducer,
    aiCommandsReducer,
    creditsReducer,
    maintenanceReducer,
    resourcesReducer,
    resourceFoldersReducer,
  });

export type DashboardState = ReturnType<ReturnType<typeof configureStore>['getState']>;
export const useDashboard = useSelector.withTypes<DashboardState>();
