// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import type { Role } from '../../foundation/account.ts';
import { initialsOf } from '../../ui/initialsOf.ts';
import { homeOf, type RouteEntry, routeAt, routesFor } from './dashboardRoutes.ts';

const route = (path: string, allowedRoles: Role[], hide?: true): RouteEntry => ({
  path,
  name: path,
  nameKey: 'nav.settings',
  component: () => null,
  allowedRoles,
  hide,
});
const routes = [
  route('/faq', ['ROLE_USER', 'ROLE_ADMIN'], true),
  route('/company', ['ROLE_USER', 'ROLE_ADMIN', 'ROLE_COMPANY_ADMIN']),
  route('/manage-resources', ['ROLE_USER', 'ROLE_ADMIN']),
  route('/admin-dashboard', ['ROLE_ADMIN']),
];

test.each([
  [['ROLE_USER'], ['/faq', '/company', '/manage-resources'], '/manage-resources'],
  ['ROLE_COMPANY_ADMIN', ['/company'], '/company'],
  [[], [], undefined],
])('with %j one may open %j and starts at %s', (roles, paths, home) => {
  const open = routesFor({ roles }, routes);
  expect(open.map(({ path }) => path)).toEqual(paths);
  expect(homeOf(open)).toBe(home);
});

test('a screen that one has nothing on is neither listed nor opened', () => {
  const company = (user: object) =>
    routesFor({ roles: ['ROLE_USER'], ...user }).some(({ path }) => path === '/company');
  expect([company({}), company({ companyId: null }), company({ companyId: 3 })]).toEqual([
    false,
    false,
    true,
  ]);
});

test('the paths below a screen are its own, those of like names are not', () => {
  expect(['/company/teams/3', '/company', '/companyx'].map((at) => routeAt(routes, at)?.path)).toEqual([
    '/company',
    '/company',
    undefined,
  ]);
});

test.each([
  ['ada lovelace', 'AL'],
  ['Ada King Lovelace', 'AL'],
  ['ada@example.org', 'A'],
  ['𝒜da', '𝒜'],
  ['', ''],
])('the initials of "%s" are "%s"', (name, initials) => expect(initialsOf(name)).toBe(initials));
