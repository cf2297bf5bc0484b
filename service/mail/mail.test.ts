import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { Client } from '../testing/client.ts';
import { pressButton, startMailServer } from '../testing/mailServer.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

const NEW_PASSWORD = 'Another-horse-8';

let box: Awaited<ReturnType<typeof startMailServer>>;
let service: TestService;
let clock = Date.now();
const mail = { mustActivate: false };

beforeAll(async () => {
  box = await startMailServer();
  Object.assign(mail, box.settings);
  service = await startTestService({
    now: () => clock,
    outside: { mail: mail as typeof mail & typeof box.settings },
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
});
beforeEach(() => {
  mail.mustActivate = false;
  box.state.refuse = false;
});
afterAll(async () => {
  await service.stop();
  await box.stop();
});

const open = async (link: string) => {
  const response = await fetch(link);
  return { status: response.status, page: await response.text() };
};
describe('confirming an address', () => {
  test('the link works once, tells the program, and brings the rest of the credits', async () => {
    const ann = await service.signUp('ann');
    const { subject, link } = await box.next(ann.email);
    expect(subject).toBe('Confirm your e-mail address');
    const account = async () => (await ann.get(`/secured/users/${ann.id}`)).data;
    expect(await account()).toMatchObject({ isActive: false, credits: { aiCredits: 50 } });
    expect((await ann.post('/secured/referrals', { friendEmail: 'x@example.org' })).code).toBe(
      'EMAIL_NOT_CONFIRMED',
    );

    const stream = await ann.listen();
    // Opened by a program that looks for dangerous links, perhaps.
    expect((await open(link)).page).toContain('Confirm my address');
    expect((await account()).isActive).toBe(false);
    expect((await pressButton(link)).page).toContain('Your address is confirmed');
    await expect.poll(() => stream.events.map(({ name }) => name)).toContain('email_confirmed');
    stream.close();
    expect(await account()).toMatchObject({ isActive: true, credits: { aiCredits: 100 } });
    const again = { status: 404, page: expect.stringContaining('your address is confirmed') };
    expect(await open(link)).toMatchObject(again);
    expect((await account()).credits.aiCredits).toBe(100);
  });

  test('the mail can be asked for again, but not twice in a minute', async () => {
    const bob = await service.signUp('bob');
    await box.next(bob.email);
    const again = async () => (await bob.post('/secured/users/resend-activate-account', {})).body;
    expect(await again()).toEqual({
      data: { sent: false },
      message: 'The last mail left less than a minute ago.',
    });
    clock += 61_000;
    expect((await again()).data).toEqual({ sent: true });
    await pressButton((await box.next(bob.email)).link);
    expect((await again()).message).toBe('Your e-mail address needs no confirmation.');
  });

  test('mail and page speak the language of whoever signed up', async () => {
    const email = 'yves@example.org';
    const form = { email, password: PASSWORD, confirmPassword: PASSWORD, fullName: 'Yves Example' };
    await new Client(service.url).post(
      '/users',
      { ...form, acceptedPrivacyPolicy: true },
      { 'x-language': 'fr' },
    );
    const { subject, link } = await box.next(email);
    expect(subject).toBe('Confirmez votre adresse e-mail');
    const page = await fetch(link, { headers: { 'accept-language': 'xx,fr-CA;q=0.9,en;q=0.8' } });
    expect(await page.text()).toMatch(/<html lang="fr">.*Confirmer mon adresse/s);
  });

  test('where it is a must, nobody signs in before the click', async () => {
    mail.mustActivate = true;
    const carl = new Client(service.url);
    const email = 'carl@example.org';
    const form = { email, password: PASSWORD, confirmPassword: PASSWORD, fullName: 'Carl Example' };
    const { data } = await carl.post('/users', { ...form, acceptedPrivacyPolicy: true });
    expect(data.isActive).toBe(false);
    const { status, code, body } = await carl.post('/auth', { email, password: PASSWORD });
    expect([status, code, body.userId]).toEqual([403, 'ACCOUNT_NOT_ACTIVATED', data.id]);
    await pressButton((await box.next(email)).link);
    await carl.signIn(email, PASSWORD);
  });
});

describe('a forgotten password', () => {
  const forget = (email: string) => new Client(service.url).post('/users/forgot-password', { email });

  test('the link takes one new password, and ends all sign-ins', async () => {
    const dora = await service.signUp('dora');
    await box.next(dora.email);
    expect((await forget(dora.email)).status).toBe(200);
    const { link } = await box.next(dora.email);
    expect((await open(link)).page).toContain('type="password"');

    const weak = await pressButton(link, { password: 'weak', confirmPassword: 'weak' });
    expect(weak).toMatchObject({ status: 400, page: expect.stringContaining('at least 8 characters') });
    const fields = { password: NEW_PASSWORD, confirmPassword: NEW_PASSWORD };
    expect((await pressButton(link, fields, 'https://elsewhere.example')).status).toBe(403);
    // Pressed twice.
    const [one, two] = await Promise.all([pressButton(link, fields), pressButton(link, fields)]);
    expect([one.status, two.status].sort()).toEqual([200, 404]);

    expect((await dora.get('/secured/sessions')).code).toBe('AUTH_SESSION_INVALIDATED');
    await expect(service.signIn(dora.email)).rejects.toThrow('password is wrong');
    await new Client(service.url).signIn(dora.email, NEW_PASSWORD);
  });

  test('the link ends after an hour, and with a change of the password', async () => {
    const emil = await service.signUp('emil');
    await box.next(emil.email);
    await forget(emil.email);
    const late = (await box.next(emil.email)).link;
    clock += 3_600_000;
    expect((await open(late)).status).toBe(404);
    await forget(emil.email);
    const { link } = await box.next(emil.email);
    const headers = await emil.signIn(emil.email, PASSWORD);
    await headers.put('/secured/users/change-password', {
      currentPassword: PASSWORD,
      newPassword: NEW_PASSWORD,
      confirmPassword: NEW_PASSWORD,
    });
    expect((await open(link)).status).toBe(404);
  });

  test('an unknown address gets the same answer and no mail', async () => {
    expect(await forget('nobody@example.org')).toMatchObject({ status: 200, data: {} });
    expect(box.mails).toEqual([]);
  });
});

describe('an invitation', () => {
  let boss: Client;
  beforeAll(async () => {
    boss = await service.signUp('boss');
    await pressButton((await box.next(boss.email)).link);
    const root = await service.signIn('root@example.org');
    const company = { name: 'Ann & Co <b>www.evil.example/x', company_admin_user_id: boss.id };
    await root.post('/secured/admin/companies', company);
  });

  test('is accepted with one press on the page behind the link', async () => {
    const fay = await service.signUp('fay');
    await pressButton((await box.next(fay.email)).link);
    expect((await boss.post('/secured/invitations', { email: fay.email })).status).toBe(201);
    const { link, text } = await box.next(fay.email);
    expect(text.split('text/html')[1]).not.toMatch(/<b>|evil\.example/);
    // Opened by a program that looks for dangerous links, perhaps.
    expect((await open(link)).page).toContain('Accept the invitation');
    expect((await fay.get(`/secured/users/${fay.id}`)).data.companyId).toBeNull();
    expect((await pressButton(link)).page).toContain('You have joined');
    expect((await fay.get(`/secured/users/${fay.id}`)).data.companyId).not.toBeNull();
    expect((await pressButton(link)).status).toBe(404);
  });

  test('is neither shown to nor accepted by somebody who only claims the address', async () => {
    const gil = await service.signUp('gil');
    const { link: confirm } = await box.next(gil.email);
    await boss.post('/secured/invitations', { email: gil.email });
    const { link } = await box.next(gil.email);
    const id = service.service.db.value<number>('SELECT id FROM invitations WHERE email = ?', gil.email);
    const accept = () => gil.post(`/secured/accept-invitation/${id}`, { status: 'ACCEPTED' });
    const seen = async () => (await gil.get('/secured/invitations')).data.length;
    expect([await seen(), (await accept()).code]).toEqual([0, 'EMAIL_NOT_CONFIRMED']);
    await pressButton(confirm);
    expect(await seen()).toBe(1);
    expect((await open(link)).status).toBe(200);
    expect((await accept()).status).toBe(200);
  });

  test('gives an address that somebody else has signed up with to its owner alone', async () => {
    const stranger = await service.signUp('mira');
    await box.next(stranger.email);
    await boss.post('/secured/invitations', { email: stranger.email });
    const { link } = await box.next(stranger.email);
    expect((await open(link)).page).toContain('type="password"');
    expect((await pressButton(link)).status).toBe(400);
    expect((await stranger.get('/secured/sessions')).status).toBe(200);

    const fields = { password: NEW_PASSWORD, confirmPassword: NEW_PASSWORD };
    expect((await pressButton(link, fields)).page).toContain('You have joined');
    expect((await stranger.get('/secured/sessions')).code).toBe('AUTH_SESSION_INVALIDATED');
    await expect(service.signIn(stranger.email)).rejects.toThrow('password is wrong');
    const owner = await new Client(service.url).signIn(stranger.email, NEW_PASSWORD);
    expect((await owner.get(`/secured/users/${owner.id}`)).data).toMatchObject({
      isActive: true,
      companyId: expect.any(Number),
    });
  });

  test('is mailed anew after the first was withdrawn, but not to fill a mailbox', async () => {
    const email = 'wanted@example.org';
    const invite = () => boss.post('/secured/invitations', { email });
    for (let count = 0; count < 3; count += 1) {
      const { data } = await invite();
      const { link } = await box.next(email);
      expect((await open(link)).status).toBe(200);
      await boss.delete(`/secured/invitations/${data.id}`);
      expect((await open(link)).status).toBe(404);
    }
    // Nobody would hear of it.
    expect((await invite()).code).toBe('LIMIT_REACHED');
    expect((await boss.get('/secured/invitations?companyId=1&status=PENDING&q=wanted')).data).toEqual([]);
    clock += 3_600_001;
    await boss.renew();
    expect((await invite()).status).toBe(201);
    await box.next(email);
    expect(box.mails).toEqual([]);
  });

  test('that is gone leads on to what else the same person is invited to', async () => {
    const olga = await service.signUp('olga');
    await pressButton((await box.next(olga.email)).link);
    const invite = async (name: string, email: string) => {
      const teamId = (await boss.post('/secured/teams', { name })).data.id;
      return { teamId, id: (await boss.post('/secured/team-users', { teamId, email })).data.id };
    };
    const first = await invite('First', olga.email);
    const second = await invite('Second', olga.email);
    const third = await invite('Third', olga.email);
    await invite('Foreign', 'somebody@example.org');
    await box.next('somebody@example.org');
    const { link } = await box.next(olga.email);
    const [, shown] = /name="shown" value="(\d+)"/.exec((await open(link)).page)!;

    await boss.delete(`/secured/team-users/${first.id}`);
    expect((await open(link)).page).toContain('Invitation to “Third”');
    await boss.delete(`/secured/teams/${third.teamId}`);
    // The page of the first was still open: nobody joins what they haven't read.
    expect((await pressButton(link, { shown: shown! })).page).toContain('Invitation to “Second”');
    expect((await pressButton(link, { shown: String(second.id) })).page).toContain(
      'You have joined “Second”',
    );
    // Whoever has joined finds the next ones in the program.
    await invite('Fourth', olga.email);
    expect(box.mails).toEqual([]);
  });

  test('is mailed once an hour to each address, however many there are', async () => {
    const email = 'patient@example.org';
    for (let count = 0; count < 5; count += 1) {
      const { data } = await boss.post('/secured/referrals', { friendEmail: email });
      await boss.delete(`/secured/referrals/${data.id}`);
    }
    await box.next(email);
    const crowd = 'crowd@example.org';
    const names = Array.from({ length: 5 }, (_, index) => `Team ${index}`);
    await Promise.all(
      names.map(async (name) => {
        const { data } = await boss.post('/secured/teams', { name });
        await boss.post('/secured/team-users', { teamId: data.id, email: crowd });
      }),
    );
    await box.next(crowd);
    expect(box.mails.filter(({ to }) => /patient|crowd/.test(String(to)))).toEqual([]);
  });

  test('of others waits for whom a company has made an account until the address is confirmed', async () => {
    mail.mustActivate = true;
    const email = 'ina@example.org';
    const form = { email, fullName: 'Ina Example', password: PASSWORD, confirmPassword: PASSWORD };
    expect((await boss.post('/secured/company-users', form)).status).toBe(201);
    const { link: confirm } = await box.next(email);
    const ina = await service.signIn(email);
    const own = (await boss.post('/secured/company-teams', { name: 'Sales' })).data.id;
    await boss.post('/secured/company-team-users', { teamId: own, email });
    const { link } = await box.next(email);
    const gil = await service.signIn('gil@example.org');
    const secret = (await gil.post('/secured/teams', { name: 'Not for the boss' })).data.id;
    const { id: membership } = (await gil.post('/secured/team-users', { teamId: secret, email })).data;

    const seen = async () => (await ina.get('/secured/invitations')).data.map(({ team }: never) => team);
    expect(await seen()).toMatchObject([{ name: 'Sales' }]);
    const accept = () => ina.post(`/secured/accept-invitation/${membership}`, { status: 'ACCEPTED' });
    expect((await accept()).code).toBe('EMAIL_NOT_CONFIRMED');
    expect((await pressButton(link)).page).toContain('You have joined');
    expect((await accept()).code).toBe('EMAIL_NOT_CONFIRMED');
    await pressButton(confirm);
    expect((await accept()).status).toBe(200);
  });

  test('to somebody whom only the mail could reach fails with it', async () => {
    box.state.refuse = true;
    const invite = (email: string) => boss.post('/secured/invitations', { email });
    expect((await invite('stranger@example.org')).code).toBe('OUTSIDE_FAILED');
    expect((await invite('bob@example.org')).status).toBe(201);
    box.state.refuse = false;
    expect((await invite('stranger@example.org')).status).toBe(201);
    const { link } = await box.next('stranger@example.org');
    expect((await open(link)).page).toContain('Create an account for stranger@example.org');
  });

  test('to a friend is listed until it is withdrawn', async () => {
    const invite = () => boss.post('/secured/referrals', { friendEmail: 'Friend@example.org' });
    expect((await invite()).data).toMatchObject({ friendEmail: 'friend@example.org', status: 'PENDING' });
    expect((await box.next('friend@example.org')).subject).toBe(
      'boss Example invites you to Tandrivel Raradi',
    );
    expect((await invite()).code).toBe('CONFLICT');
    await service.signUp('friend');
    const list = async () => (await boss.get('/secured/referrals?page=1&pageSize=20')).data;
    const [row] = await list();
    expect(row.status).toBe('IN_PROGRESS');
    await boss.delete(`/secured/referrals/${row.id}`);
    expect(await list()).toEqual([]);
  });

  test('speaks the language of whoever gets it, or else of whoever sends it', async () => {
    const hana = await service.signUp('hana');
    await box.next(hana.email);
    await hana.patch(`/secured/users/${hana.id}`, { language: 'ja' });
    await boss.patch(`/secured/users/${boss.id}`, { language: 'de' });
    for (const email of [hana.email, 'fremd@example.org']) await boss.post('/secured/invitations', { email });
    expect((await box.next(hana.email)).subject).toMatch(/への招待$/);
    const { subject, link } = await box.next('fremd@example.org');
    expect(subject).toMatch(/^Einladung zu/);
    const page = await fetch(link, { headers: { 'accept-language': 'fr-CH, de;q=0.8' } });
    expect(await page.text()).toContain('Créez un compte pour fremd@example.org');
    await boss.post('/secured/referrals', { friendEmail: 'freundin@example.org' });
    expect((await box.next('freundin@example.org')).subject).toContain('lädt dich zu Tandrivel Raradi ein');
    await boss.patch(`/secured/users/${boss.id}`, { language: 'en' });

    const root = await service.signIn('root@example.org');
    for (const { id } of [hana, boss])
      await root.put(`/secured/admin/users/${id}`, { isActive: true, emailSubscribe: true });
    const scheduledStartAt = '2030-05-06T07:08:00.000Z';
    await root.post('/secured/admin/maintenance-windows', { scheduledStartAt, etaMinutes: 7 });
    expect((await box.next(hana.email)).text).toContain('2030年5月6日 7:08 UTC');
    expect((await box.next(boss.email)).text).toContain('May 6, 2030 at 7:08 AM UTC');
  });
});

test('a server without mail says so', async () => {
  const silent = await startTestService();
  const gil = await silent.signUp('gil');
  expect((await gil.get(`/secured/users/${gil.id}`)).data.isActive).toBe(true);
  expect((await gil.post('/users/forgot-password', { email: gil.email })).status).toBe(501);
  await silent.stop();
});
