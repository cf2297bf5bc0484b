/** The screens of the signed-in frame, in the order of the navigation. */
import type { ComponentType } from 'react';
import { hasRole, type Role, type UserAccount } from '../../foundation/account.ts';
import { lazyComponent } from '../../ui/lazyComponent.tsx';

export interface RouteEntry {
  path: string;
  /** Chooses the icon. */
  name: string;
  nameKey: string;
  /** Loaded when it is first shown. */
  component: ComponentType;
  allowedRoles: Role[];
  /** Not listed in the navigation, yet reachable. */
  hide?: boolean;
}

export const dashboardRoutes: RouteEntry[] = [
  {
    path: '/triggers',
    name: 'Triggers',
    nameKey: 'nav.triggers',
    component: lazyComponent(
      async () => (await import('#renderer/dashboard/triggers/TriggersScreen.tsx')).default,
    ),
    allowedRoles: ['ROLE_USER', 'ROLE_ADMIN'],
  },
  {
    path: '/manage-resources',
    name: 'My Snippets',
    nameKey: 'nav.myResources',
    component: lazyComponent(
      async () => (await import('#renderer/dashboard/library/ManageResourcesPage.tsx')).default,
    ),
    allowedRoles: ['ROLE_USER', 'ROLE_ADMIN'],
  },
  {
    path: '/resource-center',
    name: 'Snippet Examples',
    nameKey: 'nav.resourceExamples',
    component: lazyComponent(
      async () => (await import('#renderer/dashboard/examples/ResourceCenterWrapper.tsx')).default,
    ),
    allowedRoles: ['ROLE_USER', 'ROLE_ADMIN'],
  },
  {
    path: '/ai-commands',
    name: 'AI Commands',
    nameKey: 'nav.aiCommandsScreen',
    component: lazyComponent(
      async () => (await import('#renderer/dashboard/ai-commands/AICommandsPage.tsx')).default,
    ),
    allowedRoles: ['ROLE_USER', 'ROLE_ADMIN'],
  },
  {
    path: '/usage',
    name: 'AI Usage',
    nameKey: 'nav.usage',
    component: lazyComponent(async () => (await import('#renderer/dashboard/usage/UsagePage.tsx')).default),
    allowedRoles: ['ROLE_USER', 'ROLE_ADMIN'],
  },
  {
    path: '/profile',
    name: 'Settings',
    nameKey: 'nav.settings',
    component: lazyComponent(
      async () => (await import('#renderer/dashboard/settings/SettingsScreen.tsx')).default,
    ),
    allowedRoles: ['ROLE_USER', 'ROLE_ADMIN'],
  },
  {
    path: '/change-password',
    name: 'Change Password',
    nameKey: 'profile.changeYourPassword',
    component: lazyComponent(
      async () => (await import('#renderer/dashboard/settings/ChangePasswordWrapper.tsx')).default,
    ),
    allowedRoles: ['ROLE_USER', 'ROLE_ADMIN'],
    hide: true,
  },
  {
    path: '/referrals',
    name: 'Refer a Friend',
    nameKey: 'nav.referFriend',
    component: lazyComponent(
      async () => (await import('#renderer/dashboard/referrals/ReferralsWrapper.tsx')).default,
    ),
    allowedRoles: ['ROLE_USER'],
    hide: true,
  },
];

const HOME = '/manage-resources';

export const routesFor = (user: UserAccount | undefined, routes = dashboardRoutes): RouteEntry[] =>
  routes.filter(({ allowedRoles }) => allowedRoles.some((role) => hasRole(user, role)));

/** Where "/" leads, and every path that shows the user nothing. */
export const homeOf = (routes: RouteEntry[]): string | undefined =>
  (routes.find(({ path }) => path === HOME) ?? routes.find(({ hide }) => !hide))?.path;
