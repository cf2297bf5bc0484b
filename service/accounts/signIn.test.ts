import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { Client } from '../testing/client.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';
import { PASSWORD_COST } from './passwords.ts';

let service: TestService;
let clock = Date.now();

beforeAll(async () => {
  service = await startTestService({ now: () => clock });
});
afterAll(() => service.stop());

const account = {
  email: 'new@example.org',
  password: PASSWORD,
  confirmPassword: PASSWORD,
  fullName: 'New Example',
  acceptedPrivacyPolicy: true,
};

describe('creating an account', () => {
  test.each([
    ['a password without a digit', { password: 'Correct-horse', confirmPassword: 'Correct-horse' }],
    ['a short password', { password: 'Aa-1', confirmPassword: 'Aa-1' }],
    ['different passwords', { confirmPassword: `${PASSWORD}x` }],
    ['no address', { email: 'nobody' }],
    ['a name of one letter', { fullName: 'A' }],
  ])('refuses %s', async (_, change) => {
    const { status, code, body } = await new Client(service.url).post('/users', { ...account, ...change });
    expect({ status, code }).toEqual({ status: 400, code: 'INVALID_INPUT' });
    expect(body.message).toMatch(/^[A-Z].+\.$/);
  });

  test('takes a name of two letters, as most Chinese ones have', async () => {
    const lin = { ...account, email: 'lin@example.org', fullName: '林丹' };
    expect((await new Client(service.url).post('/users', lin)).status).toBe(201);
  });

  test.each(['jörg@example.org', 'ada@example.xn--p1ai', 'r&d@example.org'])(
    'takes %s as the form does',
    async (email) => {
      const ann = new Client(service.url);
      expect((await ann.post('/users', { ...account, email })).status).toBe(201);
      expect((await ann.signIn(email.toUpperCase(), PASSWORD)).email).toBe(email);
    },
  );

  test('refuses an address that is taken, in any letter case', async () => {
    const ann = await service.signUp('taken');
    expect((await ann.post('/users', { ...account, email: ' Taken@Example.org' })).status).toBe(400);
  });

  test('starts with a trigger that can be typed at once', async () => {
    const ann = await service.signUp('starter');
    const { data } = await ann.get(`/secured/users/${ann.id}`);
    expect(data.triggersState).toMatchObject({ inlinePrefix: ';', starterHelloKey: 'hello' });
    const rows = (await ann.get('/secured/resources/sync')).data.updated;
    expect(rows.map((row: { prefix: string; key: string }) => row.prefix + row.key)).toEqual([
      ';hello',
      ';email',
    ]);
  });

  test('greets in the language of the sign-up, and in English where it has no words', async () => {
    for (const [language, pack, greeting] of [
      ['de', 'de', 'Hallo!'],
      ['constructor', 'en', 'Hello!'],
    ] as const) {
      const ann = new Client(service.url);
      const email = `${language}@example.org`;
      await ann.post('/users', { ...account, email }, { 'x-language': language });
      await ann.signIn(email, PASSWORD);
      const { data } = await ann.get(`/secured/users/${ann.id}`);
      expect(data.triggersState.starterPack).toBe(pack);
      expect((await ann.get('/secured/resources/sync')).data.updated[0].value).toContain(greeting);
    }
  });
});

describe('signing in', () => {
  test('two windows refresh at once with the same token, and both go on', async () => {
    const ann = await service.signUp('refresh');
    const refresh = () => ann.post('/token/refresh', { refreshToken: ann.refreshToken });
    for (const { status, data } of await Promise.all([refresh(), refresh()])) {
      expect(status).toBe(200);
      expect(data.refresh_token).toBe(ann.refreshToken);
      const headers = { authorization: `Bearer ${data.accessToken}` };
      expect((await ann.get(`/secured/users/${ann.id}`, headers)).status).toBe(200);
    }
  });

  test('says which tokens can be renewed and which mean the end', async () => {
    const ann = await service.signUp('tokens');
    const codeFor = async (token?: string) =>
      (
        await new Client(service.url).get(
          '/secured/sessions',
          token ? { authorization: `Bearer ${token}` } : {},
        )
      ).code;
    expect(await codeFor()).toBe('AUTH_NO_TOKEN');
    expect(await codeFor('nonsense')).toBe('AUTH_TOKEN_ERROR');
    expect(await codeFor(ann.accessToken.replace(/.{20}$/, 'A'.repeat(20)))).toBe('AUTH_INVALID_TOKEN');

    clock += 3_601_000;
    expect(await codeFor(ann.accessToken)).toBe('AUTH_EXPIRED_TOKEN');
    // Signing out must work all the same, and ends the refresh token too.
    expect((await ann.post('/secured/logout')).status).toBe(200);
    const refused = await ann.post('/token/refresh', { refreshToken: ann.refreshToken });
    expect([refused.status, refused.code]).toEqual([401, 'REFRESH_REFUSED']);
  });

  test('a refresh token ends 60 days after its last use, and leaves the list of sign-ins', async () => {
    const ann = await service.signUp('sixty');
    await service.signIn(ann.email);
    const refreshAfterDays = async (days: number) => {
      clock += days * 86_400_000;
      return (await ann.post('/token/refresh', { refreshToken: ann.refreshToken })).status;
    };
    expect([await refreshAfterDays(59), await refreshAfterDays(59), await refreshAfterDays(61)]).toEqual([
      200, 200, 401,
    ]);
    const back = await service.signIn(ann.email);
    expect((await back.get('/secured/sessions')).data.sessions).toHaveLength(1);
  });

  test('a computer that starts in the year 2000 stays signed in when it learns the time', async () => {
    const ann = await service.signUp('battery');
    const today = clock;
    const refresh = async (at: number) => {
      clock = at;
      return (await ann.post('/token/refresh', { refreshToken: ann.refreshToken })).status;
    };
    expect([await refresh(Date.parse('2000-01-01')), await refresh(today)]).toEqual([200, 200]);
  });

  test('the same device replaces its earlier sign-in, another one adds its own', async () => {
    const ann = await service.signUp('device');
    const at = (id: string) =>
      new Client(service.url).signIn(ann.email, PASSWORD, {
        'x-device-id': id,
        'x-device-name': 'B%C3%BCro',
      });
    const first = await at('one');
    await at('two');
    const again = await at('one');
    expect((await first.get('/secured/sessions')).code).toBe('AUTH_SESSION_INVALIDATED');
    const { current, sessions } = (await again.get('/secured/sessions')).data;
    expect(sessions).toHaveLength(3);
    expect(sessions.find(({ id }: { id: string }) => id === current).deviceName).toBe('Büro');
  });

  test('ten wrong passwords lock the address for a while, but not another one', async () => {
    const ann = await service.signUp('guessed');
    const bob = await service.signUp('spared');
    const guess = () => new Client(service.url).post('/auth', { email: ann.email, password: 'wrong' });
    const codes = (await Promise.all(Array.from({ length: 11 }, guess))).map(({ code }) => code);
    expect(codes.filter((code) => code === 'WRONG_CREDENTIALS')).toHaveLength(10);
    expect(codes).toContain('RATE_LIMITED');
    await expect(new Client(service.url).signIn(ann.email, PASSWORD)).rejects.toThrow('Too many');
    await new Client(service.url).signIn(bob.email, PASSWORD);
    clock += 16 * 60_000;
    await new Client(service.url).signIn(ann.email, PASSWORD);
  });

  test('behind a proxy wrong passwords lock out the place that they come from, and nobody else', async () => {
    const shared = await startTestService({ publicUrl: 'https://snippets.example.org' });
    const local = shared.url.replace('https://snippets.example.org', `http://127.0.0.1:${shared.port}`);
    const signIn = (password: string, from: string) =>
      new Client(local).post(
        '/auth',
        { email: 'ann@example.org', password },
        // The sender may write what it likes in front of what the proxy adds.
        { 'x-forwarded-for': `10.0.0.${Math.random()}, ${from}` },
      );
    const account = {
      password: PASSWORD,
      confirmPassword: PASSWORD,
      fullName: 'Ann',
      acceptedPrivacyPolicy: true,
    };
    await new Client(local).post('/users', { ...account, email: 'ann@example.org' });
    for (let count = 0; count < 10; count += 1) await signIn('wrong', '192.0.2.7');
    expect((await signIn(PASSWORD, '192.0.2.7')).code).toBe('RATE_LIMITED');
    expect((await signIn(PASSWORD, '192.0.2.8')).status).toBe(200);
    expect((await signIn(PASSWORD, '192.0.2.7')).code).toBe('RATE_LIMITED');
    await shared.stop();
  });

  test('whoever finds a window open can’t guess the password there either', async () => {
    const ann = await service.signUp('open');
    const newer = { newPassword: 'Another-horse-8', confirmPassword: 'Another-horse-8' };
    const change = (currentPassword: string) =>
      ann.put('/secured/users/change-password', { ...newer, currentPassword });
    await Promise.all(Array.from({ length: 10 }, () => change('wrong')));
    expect((await change(PASSWORD)).code).toBe('RATE_LIMITED');
    const deletion = { email: ann.email, password: PASSWORD, confirmPassword: PASSWORD, reason_code: 'x' };
    expect((await ann.post(`/secured/users/delete-own/${ann.id}`, deletion)).code).toBe('RATE_LIMITED');
  });

  test('a password that is changed during the sign-in no longer opens the account', async () => {
    // The check must take a moment, as it does for users.
    const slow = await startTestService({ passwordCost: PASSWORD_COST });
    const ann = await slow.signUp('racing');
    const late = new Client(slow.url).post('/auth', { email: ann.email, password: PASSWORD });
    await new Promise((resolve) => setTimeout(resolve, 20));
    slow.service.db.update('accounts', ann.id, { password_hash: 'scrypt$32768$x$x' });
    expect((await late).code).toBe('WRONG_CREDENTIALS');

    // Nor does a change that began with the old one win over it.
    const bob = await slow.signUp('late');
    const newer = { newPassword: 'Another-horse-8', confirmPassword: 'Another-horse-8' };
    const change = bob.put('/secured/users/change-password', { ...newer, currentPassword: PASSWORD });
    await new Promise((resolve) => setTimeout(resolve, 20));
    slow.service.db.update('accounts', bob.id, { password_hash: 'scrypt$32768$x$x' });
    expect((await change).code).toBe('WRONG_PASSWORD');
    await slow.stop();
  });
});

describe('ending other sign-ins', () => {
  test('a revoked one hears of it, then every door is closed', async () => {
    const ann = await service.signUp('revoked');
    const elsewhere = await new Client(service.url).signIn(ann.email, PASSWORD);
    const stream = await elsewhere.listen();
    expect((await ann.post('/secured/sessions/revoke-others', {})).data).toEqual({ revoked: 1 });
    await stream.ended;
    expect(stream.events.at(-1)?.name).toBe('session_revoked');
    expect((await elsewhere.get('/secured/sessions')).code).toBe('AUTH_SESSION_INVALIDATED');
    expect((await elsewhere.post('/token/refresh', { refreshToken: elsewhere.refreshToken })).status).toBe(
      401,
    );
    expect((await ann.get('/secured/sessions')).data.sessions).toHaveLength(1);
  });

  test('a new password ends them, a wrong current one changes nothing', async () => {
    const ann = await service.signUp('password');
    const elsewhere = await new Client(service.url).signIn(ann.email, PASSWORD);
    const change = (currentPassword: string) =>
      ann.put('/secured/users/change-password', {
        currentPassword,
        newPassword: 'Another-horse-8',
        confirmPassword: 'Another-horse-8',
      });
    expect((await change('wrong')).code).toBe('WRONG_PASSWORD');
    expect((await elsewhere.get('/secured/sessions')).status).toBe(200);
    expect((await change(PASSWORD)).data).toEqual({ otherSessionsRevoked: 1 });
    expect((await elsewhere.get('/secured/sessions')).status).toBe(401);
    await new Client(service.url).signIn(ann.email, 'Another-horse-8');
  });
});
