import { accountRoutes } from './accounts/accountRoutes.ts';
import { hotkeyRoutes } from './accounts/hotkeyChoices.ts';
import { signInRoutes } from './accounts/signInRoutes.ts';
import { statisticsRoutes } from './accounts/statisticsRoutes.ts';
import { adminAccountRoutes } from './admin/adminAccountRoutes.ts';
import { downloadRoutes } from './admin/downloadRoutes.ts';
import { reportRoutes } from './admin/reportRoutes.ts';
import { adminUsageRoutes } from './ai/adminUsageRoutes.ts';
import { commandRoutes } from './ai/commandRoutes.ts';
import { runRoutes } from './ai/runRoutes.ts';
import { usageRoutes } from './ai/usageRoutes.ts';
import { adminCompanyRoutes } from './companies/adminCompanyRoutes.ts';
import { companyRoutes } from './companies/companyRoutes.ts';
import { invitationRoutes } from './companies/invitationRoutes.ts';
import { eventRoutes } from './events/eventRoutes.ts';
import { exampleRoutes } from './examples/exampleRoutes.ts';
import { folderRoutes } from './folders/folderRoutes.ts';
import { googleRoutes } from './google/googleRoutes.ts';
import type { Route } from './http/route.ts';
import { importRoutes } from './imports/importRoutes.ts';
import { linkRoutes } from './mail/linkRoutes.ts';
import { mailLogRoutes } from './mail/mailLog.ts';
import { templateRoutes } from './mail/templateRoutes.ts';
import { appVersionRoutes } from './notices/appVersionRoutes.ts';
import { changelogRoutes } from './notices/changelogRoutes.ts';
import { errorMessageRoutes } from './notices/errorMessageRoutes.ts';
import { maintenanceRoutes } from './notices/maintenanceRoutes.ts';
import { serverSettingRoutes } from './notices/serverSettingRoutes.ts';
import { guideRoutes } from './onboarding/guideRoutes.ts';
import { snippetRoutes } from './snippets/snippetRoutes.ts';
import { speechRoutes } from './speech/speechRoutes.ts';
import { referralRoutes } from './support/referralRoutes.ts';
import { ticketRoutes } from './support/ticketRoutes.ts';
import { memberRoutes } from './teams/memberRoutes.ts';
import { teamRoutes } from './teams/teamRoutes.ts';

/** Everything that the service answers, under "/api/v1". */
export const routes: readonly Route[] = [
  ...signInRoutes,
  ...googleRoutes,
  ...linkRoutes,
  ...templateRoutes,
  ...mailLogRoutes,
  ...accountRoutes,
  ...hotkeyRoutes,
  ...statisticsRoutes,
  ...snippetRoutes,
  ...folderRoutes,
  ...teamRoutes,
  ...memberRoutes,
  ...companyRoutes,
  ...adminCompanyRoutes,
  ...invitationRoutes,
  ...changelogRoutes,
  ...errorMessageRoutes,
  ...maintenanceRoutes,
  ...serverSettingRoutes,
  ...guideRoutes,
  ...commandRoutes,
  ...runRoutes,
  ...usageRoutes,
  ...adminUsageRoutes,
  ...speechRoutes,
  ...ticketRoutes,
  ...referralRoutes,
  ...appVersionRoutes,
  ...importRoutes,
  ...exampleRoutes,
  ...adminAccountRoutes,
  ...reportRoutes,
  ...downloadRoutes,
  ...eventRoutes,
];
