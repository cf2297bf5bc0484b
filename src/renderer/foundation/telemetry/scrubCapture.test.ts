import { expect, test } from 'vitest';
import { appRouteOnly, maskHomePathsInText, scrubCaptureForPrivacy } from './scrubCapture.ts';

test.each([
  ['file:///C:/x/index.html#/manage-resources/123?tab=2', '/manage-resources/:id'],
  ['settings/7', '/settings/:id'],
  ['/teams/12/users/3', '/teams/:id/users/:id'],
  ['/a/12b', '/a/12b'],
  ['/1/2/3', '/:id/:id/:id'],
  ['https://example.com/secret/path', '/'],
  ['', ''],
])('of %s only the route %s is left', (address, route) => {
  expect(appRouteOnly(address)).toBe(route);
});

test.each([
  ['at C:\\Users\\Ada Lovelace\\app\\x.js:3', 'at C:\\Users\\~\\app\\x.js:3'],
  ['d:\\\\users\\\\ada\\\\x', 'd:\\\\users\\\\~\\\\x'],
  ['/home/user1/notes.txt and /Users/ada', '/home/~/notes.txt and /Users/~'],
  ['see file:///home/ada/index.html#/teams/4, please', 'see /teams/4, please'],
  ['/var/log/x', '/var/log/x'],
])('%s reads %s', (text, masked) => {
  expect(maskHomePathsInText(text)).toBe(masked);
});

test('a report tells neither the place nor the person, however deep they hide', () => {
  const deep = { stack: [{ line: 'C:\\Users\\ada\\x.js' }] };
  const event = {
    event: 'x',
    properties: {
      $pathname: '/C:/Users/ada/app/index.html',
      $current_url: 'file:///C:/Users/ada/app/index.html#/profile',
      $prev_pageview_pathname: 'C:\\Users\\ada',
      $host: 'ada-laptop',
      $referring_domain: '$direct',
      $initial_person_info: { u: 'file:///home/ada/#/a/1', r: '$direct' },
      deep,
      $set: { $initial_current_url: 'file:///home/ada/x.html' },
    },
  };
  expect(scrubCaptureForPrivacy(event)).toEqual({
    event: 'x',
    properties: {
      $pathname: '/profile',
      $current_url: '/profile',
      $prev_pageview_pathname: '/',
      $host: 'tandrivel',
      $referring_domain: '$direct',
      $initial_person_info: { u: '/a/:id', r: '$direct' },
      deep: { stack: [{ line: 'C:\\Users\\~\\x.js' }] },
      $set: { $initial_current_url: '/' },
    },
  });
});

test('a report that can not be cleaned is not sent', () => {
  expect(scrubCaptureForPrivacy({ properties: Object.freeze({ $host: 'ada-laptop' }) })).toBeNull();
});
