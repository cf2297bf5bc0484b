import { afterAll, beforeAll, expect, test } from 'vitest';
import { Client } from '../testing/client.ts';
import { type GoogleUser, startGoogleServer } from '../testing/googleServer.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

let google: Awaited<ReturnType<typeof startGoogleServer>>;
let service: TestService;
let clock = Date.now();

beforeAll(async () => {
  google = await startGoogleServer();
  service = await startTestService({ now: () => clock, outside: { google: google.settings } });
});
afterAll(async () => {
  await service.stop();
  await google.stop();
});

const post = (path: string, body: object) => new Client(service.url).post(`/auth/google/${path}`, body);
const enter = (user: GoogleUser) => post('callback', { code: google.agree(user) });

test('the address of the consent page names our client and a state of its own', async () => {
  const ask = async () => new URL((await new Client(service.url).get('/auth/google/url')).data.authUrl);
  const [one, two] = [await ask(), await ask()];
  expect(one.origin + one.pathname).toBe(google.settings.consent);
  expect(Object.fromEntries(one.searchParams)).toMatchObject({
    client_id: 'client',
    redirect_uri: google.settings.redirect,
    response_type: 'code',
    prompt: 'select_account consent',
  });
  expect(one.searchParams.get('state')).toMatch(/^[\w-]{32}$/);
  expect(one.searchParams.get('state')).not.toBe(two.searchParams.get('state'));
});

test('a new user gets an account, and comes back without the consent page', async () => {
  const ann = { sub: '1', email: 'Ann@example.org', name: 'Ann Example' };
  const first = (await enter(ann)).data;
  expect(first.user).toMatchObject({ email: 'ann@example.org', fullName: 'Ann Example', googleId: '1' });
  const { googleRefreshToken } = first.user;
  const again = await post('silent-login', { googleRefreshToken });
  expect(again.status).toBe(200);
  expect(again.data.user).toMatchObject({ id: first.user.id, googleRefreshToken });
  google.refreshTokens.clear();
  expect((await post('silent-login', { googleRefreshToken })).status).toBe(401);
  // Such an account has no password that could open it, and needs none to be deleted.
  expect((await new Client(service.url).post('/auth', { email: ann.email, password: '' })).status).toBe(401);
  const mine = new Client(service.url);
  mine.accessToken = first.accessToken;
  const deletion = { email: 'ann@example.org', reason_code: 'other' };
  expect((await mine.post(`/secured/users/delete-own/${first.user.id}`, deletion)).data).toEqual({
    deleted: true,
  });
});

test('an account with a password is linked only by that password', async () => {
  const bob = await service.signUp('bob');
  const { data } = await enter({ sub: '2', email: bob.email });
  expect(data).toEqual({ requiresPassword: true, email: bob.email, googleToken: expect.any(String) });
  const link = (change: object) =>
    post('link', { email: bob.email, password: PASSWORD, googleToken: data.googleToken, ...change });

  const eve = await service.signUp('eve');
  expect((await link({ password: 'wrong' })).code).toBe('WRONG_CREDENTIALS');
  expect((await link({ email: eve.email })).code).toBe('WRONG_CREDENTIALS');
  expect((await link({ googleToken: bob.accessToken })).code).toBe('GOOGLE_REFUSED');
  // The other way round it opens nothing either.
  const headers = { authorization: `Bearer ${data.googleToken}` };
  expect((await new Client(service.url).get('/secured/sessions', headers)).status).toBe(401);

  clock += 601_000;
  expect((await link({})).code).toBe('GOOGLE_REFUSED');
  clock -= 601_000;
  expect((await link({})).data.user).toMatchObject({ id: bob.id, googleId: '2' });
  expect((await enter({ sub: '2', email: 'changed@example.org' })).data.user.id).toBe(bob.id);
  await service.signIn(bob.email);
});

test.each([
  ['for another program', { aud: 'other' }, {}],
  ['from somebody else', { iss: 'https://evil.example' }, {}],
  ['with an address that Google has not checked', {}, { email_verified: false }],
])('a token %s signs nobody in', async (_, claims, user) => {
  const usual = { ...google.claims };
  Object.assign(google.claims, claims);
  const { status } = await enter({ sub: '3', email: 'carl@example.org', ...user });
  Object.assign(google.claims, usual);
  expect(status).toBe(401);
  expect((await post('callback', { code: 'made up' })).status).toBe(401);
});
