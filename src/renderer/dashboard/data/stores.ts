/** The slices that each kind of window holds. */
import { useSelector } from 'react-redux';
import { aiCommandsReducer } from '#renderer/foundation/slices/aiCommandsReducer.ts';
import { aiReducer } from '#renderer/foundation/slices/aiReducer.ts';
import { creditsReducer } from '#renderer/foundation/slices/creditsReducer.ts';
import { lateSlice } from '#renderer/foundation/slices/lateSlice.ts';
import { maintenanceReducer } from '#renderer/foundation/slices/maintenanceReducer.ts';
import { createWindowStore, sharedSlices } from '#renderer/foundation/store.ts';
import { resourceFoldersReducer } from '#renderer/snippets/resourceFoldersReducer.ts';
import { resourcesReducer } from '#renderer/snippets/resourcesReducer.ts';
import type { AdminDashboardState } from './adminRecords.ts';
import { companyReducer } from './companyReducer.ts';
import { customerSupportReducer } from './customerSupportReducer.ts';
import { emailReducer } from './emailReducer.ts';
import { invitationsReducer } from './invitationsReducer.ts';
import { resourceExamplesReducer } from './resourceExamplesReducer.ts';
import { statisticsReducer } from './statisticsReducer.ts';
import { teamsReducer } from './teamsReducer.ts';
import { teamUsersReducer } from './teamUsersReducer.ts';
import { usageAnalyticsReducer } from './usageAnalyticsReducer.ts';

/** Comes with the console, and with the other screens that read it. */
export const adminSlice = lateSlice<AdminDashboardState>();

export const configureStore = () =>
  createWindowStore({
    ...sharedSlices,
    aiReducer,
    aiCommandsReducer,
    creditsReducer,
    maintenanceReducer,
    resourcesReducer,
    resourceFoldersReducer,
    resourceExamplesReducer,
    usageAnalyticsReducer,
    statisticsReducer,
    customerSupportReducer,
    emailReducer,
    teamsReducer,
    teamUsersReducer,
    companyReducer,
    invitationsReducer,
    adminDashboardReducer: adminSlice.reducer,
  });

export type DashboardState = ReturnType<ReturnType<typeof configureStore>['getState']>;
export const useDashboard = useSelector.withTypes<DashboardState>();
