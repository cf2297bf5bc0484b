/** The screens of the signed-in frame, in the order of the navigation. */
import type { ComponentType } from 'react';
import type { TextKey } from '#shared/translationTable.ts';
import { companyIdOf, hasRole, type Role, type UserAccount } from '../../foundation/account.ts';
import { lazyComponent } from '../../ui/lazyComponent.tsx';

export interface RouteEntry {
  path: string;
  /** Chooses the icon. */
  name: string;
  nameKey: TextKey;
  /** Loaded when it is first shown. It gets every path below its own too, and routes them itself. */
  component: ComponentType;
  allowedRoles: Role[];
  /** The screen is not listed in the navigation, yet reachable. */
  hide?: boolean;
  /** The path of the screen that it belongs to: marked in the navigation, and the way back. */
  parent?: string;
  /** Needs the room: the navigation shows its names only in very wide windows. */
  foldsNavigation?: boolean;
  /** Whether the screen has something to show to this user, beyond the role. */
  visible?(user: UserAccount): boolean;
}

const USERS: Role[] = ['ROLE_USER', 'ROLE_ADMIN'];
const EVERYBODY: Role[] = [...USERS, 'ROLE_COMPANY_ADMIN'];

export const dashboardRoutes: RouteEntry[] = [
  {
    path: '/triggers',
    name: 'Triggers',
    nameKey: 'nav.triggers',
    component: lazyComponent(async () => (await import('../expansion/triggers/TriggersScreen.tsx')).default),
    allowedRoles: USERS,
  },
  {
    path: '/manage-resources',
    name: 'My Snippets',
    nameKey: 'nav.myResources',
    component: lazyComponent(async () => (await import('./LibraryScreen.tsx')).default),
    allowedRoles: USERS,
  },
  {
    path: '/company',
    name: 'Company',
    nameKey: 'nav.company',
    component: lazyComponent(async () => (await import('../people/company/CompanyWrapper.tsx')).default),
    allowedRoles: EVERYBODY,
    visible: (user) => companyIdOf(user) !== undefined,
  },
  {
    path: '/teams',
    name: 'My Teams',
    nameKey: 'nav.myTeams',
    component: lazyComponent(async () => (await import('../people/teams/TeamsWrapper.tsx')).default),
    allowedRoles: EVERYBODY,
  },
  {
    path: '/resource-center',
    name: 'Snippet Examples',
    nameKey: 'nav.resourceExamples',
    component: lazyComponent(
      async () => (await import('../library/examples/ResourceCenterWrapper.tsx')).default,
    ),
    allowedRoles: USERS,
  },
  {
    path: '/ai-commands',
    name: 'AI Commands',
    nameKey: 'nav.aiCommandsScreen',
    component: lazyComponent(async () => (await import('../ai/commands/AICommandsPage.tsx')).default),
    allowedRoles: USERS,
  },
  {
    path: '/admin-dashboard',
    name: 'Admin Dashboard',
    nameKey: 'nav.adminDashboard',
    component: lazyComponent(
      async () => (await import('#renderer/dashboard/admin/frame/AdminDashboardWrapper.tsx')).default,
    ),
    allowedRoles: ['ROLE_ADMIN'],
    foldsNavigation: true,
  },
  {
    path: '/profile',
    name: 'Settings',
    nameKey: 'nav.settings',
    component: lazyComponent(async () => (await import('../account/settings/SettingsScreen.tsx')).default),
    allowedRoles: USERS,
  },
  {
    path: '/usage',
    name: 'AI Usage',
    nameKey: 'nav.usage',
    component: lazyComponent(async () => (await import('../ai/usage/UsagePage.tsx')).default),
    allowedRoles: USERS,
  },
  {
    path: '/change-password',
    name: 'Change Password',
    nameKey: 'profile.changeYourPassword',
    component: lazyComponent(
      async () => (await import('../account/settings/ChangePasswordWrapper.tsx')).default,
    ),
    allowedRoles: USERS,
    hide: true,
    parent: '/profile',
  },
  {
    path: '/customer-support',
    name: 'Help',
    nameKey: 'nav.help',
    component: lazyComponent(
      async () => (await import('../help/support/CustomerSupportWrapper.tsx')).default,
    ),
    allowedRoles: USERS,
    hide: true,
  },
  {
    path: '/referrals',
    name: 'Refer a Friend',
    nameKey: 'nav.referFriend',
    component: lazyComponent(async () => (await import('../account/referrals/ReferralsWrapper.tsx')).default),
    allowedRoles: ['ROLE_USER'],
    hide: true,
  },
  {
    path: '/faq',
    name: 'FAQ',
    nameKey: 'nav.faq',
    component: lazyComponent(async () => (await import('../help/support/FaqWrapper.tsx')).default),
    allowedRoles: USERS,
    hide: true,
  },
  {
    path: '/changelogs',
    name: 'Changelogs',
    nameKey: 'nav.changelogs',
    component: lazyComponent(async () => (await import('../help/whats-new/ChangelogsWrapper.tsx')).default),
    allowedRoles: USERS,
    hide: true,
  },
];

const HOME = '/manage-resources';

export const routesFor = (user: UserAccount | undefined, routes = dashboardRoutes): RouteEntry[] =>
  routes.filter(
    ({ allowedRoles, visible }) =>
      allowedRoles.some((role) => hasRole(user, role)) && (!visible || (user !== undefined && visible(user))),
  );

/** Where "/" leads, and every path that shows the user nothing. */
export const homeOf = (routes: RouteEntry[]): string | undefined =>
  (routes.find(({ path }) => path === HOME) ?? routes.find(({ hide }) => !hide))?.path;

export const routeAt = (routes: RouteEntry[], pathname: string): RouteEntry | undefined =>
  routes.find(({ path }) => pathname === path || pathname.startsWith(`${path}/`));

/** How the app tour finds an entry of the navigation. */
export const tourMarkOf = ({ name }: RouteEntry): string => name.replaceAll(' ', '-');
