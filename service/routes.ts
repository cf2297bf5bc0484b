import { accountRoutes } from './accounts/accountRoutes.ts';
import { hotkeyRoutes } from './accounts/hotkeyChoices.ts';
import { signInRoutes } from './accounts/signInRoutes.ts';
import { statisticsRoutes } from './accounts/statisticsRoutes.ts';
import { eventRoutes } from './events/eventRoutes.ts';
import { folderRoutes } from './folders/folderRoutes.ts';
import type { Route } from './http/route.ts';
import { snippetRoutes } from './snippets/snippetRoutes.ts';

/** Everything that the service answers, under "/api/v1". */
export const routes: readonly Route[] = [
  ...signInRoutes,
  ...accountRoutes,
  ...hotkeyRoutes,
  ...statisticsRoutes,
  ...snippetRoutes,
  ...folderRoutes,
  ...eventRoutes,
];
