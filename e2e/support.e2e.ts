/** Somebody asks, an administrator answers, and each sees only what is good for them. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { pressButton, startMailServer } from '#service/testing/mailServer.ts';
import { PASSWORD } from '#service/testing/startTestService.ts';
import { type Dashboard, startDashboard } from './harness/dashboard.ts';
import { leavePicture } from './harness/picture.ts';

let dashboard: Dashboard;
let box: Awaited<ReturnType<typeof startMailServer>>;
let ada: Client;
let root: Client;

beforeAll(async () => {
  box = await startMailServer();
  dashboard = await startDashboard({
    outside: { mail: { ...box.settings, sendKey: 'open sesame' } },
    accounts: [
      {
        email: 'root@example.org',
        password: PASSWORD,
        fullName: 'Root',
        roles: ['ROLE_USER', 'ROLE_ADMIN'],
      },
    ],
  });
  ada = await dashboard.service.signUp('ada');
  await pressButton((await box.next(ada.email)).link);
  await ada.patch(`/secured/users/${ada.id}`, { emailSubscribe: true });
  root = await dashboard.service.signIn('root@example.org');
});
afterAll(async () => {
  await dashboard.stop();
  await box.stop();
});

const fileTicket = async (title: string, ...messages: string[]): Promise<number> => {
  const { id } = (await ada.post('/secured/tickets', { title, type: 'issue', message: '' })).data;
  for (const message of messages) await ada.post('/secured/messages', { ticket_id: id, message });
  return id;
};
const messagesOf = async (id: number): Promise<string[]> =>
  (await ada.get(`/secured/tickets/${id}`)).data.ticketMessages.map(
    ({ message }: { message: string }) => message,
  );
const go = (page: Page, path: string) => page.evaluate((to) => window.location.assign(`#${to}`), path);
const write = async (page: Page, text: string) => {
  await page.getByRole('textbox', { name: 'Enter a message' }).click();
  await page.keyboard.type(text);
};
const send = (page: Page) => page.getByRole('button', { name: 'Send Message' }).click();

test('a question is asked, answered and seen', async () => {
  const page = await dashboard.open(ada, '/customer-support');
  await page.getByRole('button', { name: 'Create Ticket' }).click();
  await page.getByRole('textbox', { name: 'Title' }).fill('Nothing is pasted');
  const message = page.getByRole('textbox', { name: 'Enter a message' });
  await message.waitFor();
  await page.getByRole('combobox', { name: 'Category' }).focus();
  await page.keyboard.press('Tab');
  await page.keyboard.type('It does nothing at all');
  expect(await message.innerText()).toBe('It does nothing at all');
  await page.locator('form').getByRole('button', { name: 'Create Ticket' }).click();
  await page.getByRole('heading', { name: 'Nothing is pasted' }).waitFor();
  await page.locator('ol').getByText('It does nothing at all').waitFor();

  const desk = await dashboard.open(root, '/admin-dashboard?tab=3');
  await desk.getByRole('button', { name: 'Edit Ticket: Nothing is pasted' }).click();
  await write(desk, 'Which application?');
  await send(desk);
  await desk.locator('ol').getByText('Which application?').waitFor();
  // Nobody touches the user's chat.
  await page.locator('ol').getByText('Which application?').waitFor({ timeout: 12_000 });
  const id = Number(new URL(page.url()).hash.split('/').at(-1));
  await expect
    .poll(async () => (await ada.get(`/secured/tickets/${id}`)).data.unread, { timeout: 12_000 })
    .toBe(false);

  await page.getByRole('button', { name: 'Back to Customer Support' }).click();
  const row = page.getByRole('listitem').filter({ hasText: 'Nothing is pasted' });
  await expect.poll(() => row.evaluate((element) => getComputedStyle(element).fontWeight)).toBe('400');
  await write(desk, 'Are you still there?');
  await send(desk);
  await expect.poll(async () => (await ada.get(`/secured/tickets/${id}`)).data.unread).toBe(true);
  await page.getByRole('tab', { name: 'Completed' }).click();
  await page.getByRole('tab', { name: 'Active' }).click();
  await expect.poll(() => row.evaluate((element) => getComputedStyle(element).fontWeight)).toBe('700');
  for (const each of [page, desk]) await each.context().close();
});

test('an answer lands in the ticket that is shown, however fast one clicks through them', async () => {
  const ids = [await fileTicket('First one', '<p>one</p>'), await fileTicket('Second one', '<p>two</p>')];
  const desk = await dashboard.open(root, `/admin-dashboard/customer-support/${ids[0]}`);
  await desk.getByText('First one').waitFor();
  // The first ticket's answers are slow, and come when the second one is open.
  await desk.route(`**/admin/tickets/${ids[0]}`, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1500));
    await route.continue().catch(() => {});
  });
  await go(desk, '/admin-dashboard?tab=3');
  await go(desk, `/admin-dashboard/customer-support/${ids[0]}`);
  await go(desk, `/admin-dashboard/customer-support/${ids[1]}`);
  await desk.getByText('Second one').waitFor();
  await write(desk, 'For the second');
  await desk.waitForTimeout(2000);
  await send(desk);
  await desk.locator('ol').getByText('For the second').waitFor();
  expect(await messagesOf(ids[0]!)).toHaveLength(1);
  expect(await messagesOf(ids[1]!)).toHaveLength(2);
  await desk.context().close();
});

test('what failed is sent again, without a second ticket', async () => {
  const page = await dashboard.open(ada, '/customer-support');
  let refuse = true;
  await page.route('**/secured/messages', (route) => (refuse ? route.abort() : route.continue()));
  await page.getByRole('button', { name: 'Create Ticket' }).click();
  await page.getByRole('textbox', { name: 'Title' }).fill('Only once');
  await write(page, 'Is anybody there');
  const create = page.locator('form').getByRole('button', { name: 'Create Ticket' });
  await create.click();
  await page.getByRole('alert').first().waitFor();
  refuse = false;
  await create.click();
  await page.getByRole('heading', { name: 'Only once' }).waitFor();
  const all: { title: string }[] = (await ada.get('/secured/tickets')).data;
  expect(all.filter(({ title }) => title === 'Only once')).toHaveLength(1);

  refuse = true;
  await write(page, 'A second thought');
  await send(page);
  await page.waitForTimeout(500);
  // A reload of the thread comes meanwhile.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await page.waitForTimeout(500);
  refuse = false;
  await send(page);
  await page.locator('ol').getByText('A second thought').waitFor();
  expect(await page.getByRole('textbox', { name: 'Enter a message' }).innerText()).toBe('\n');
  await page.context().close();
});

test('what was being written as a ticket was completed goes into a new one', async () => {
  const id = await fileTicket('Soon over', '<p>one</p>');
  const page = await dashboard.open(ada, `/customer-support/${id}`);
  await page.locator('ol').getByText('one').waitFor();
  await write(page, 'One more thing: 1 < 2');
  await root.patch(`/secured/admin/tickets/${id}`, { status: 'completed' });
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await page.getByText('Ticket Completed').waitFor();
  await page.getByText('One more thing: 1 < 2').waitFor();
  await leavePicture(page, 'support-completed');
  await page.getByRole('button', { name: 'Write it in a new ticket' }).click();
  await page.getByRole('textbox', { name: 'Title' }).fill('Once more');
  await page.locator('form').getByRole('button', { name: 'Create Ticket' }).click();
  await page.locator('ol').getByText('One more thing: 1 < 2').waitFor();
  await page.context().close();
});

test('a request for a meeting stands in the list at once', async () => {
  const page = await dashboard.open(ada, '/customer-support');
  await page.getByRole('button', { name: 'Request a meeting' }).click();
  const dialog = page.getByRole('dialog');
  // `all` takes what is there, and the dialog may still be coming.
  await dialog.getByRole('textbox').first().waitFor();
  for (const field of await dialog.getByRole('textbox').all()) await field.fill('ada@example.org');
  await dialog.getByRole('button', { name: 'Request a meeting' }).click();
  await page.getByRole('listitem').filter({ hasText: 'Company Meeting' }).waitFor();
  await page.context().close();
});

const OUT = 'https://outside.example/x';
const HOSTILE = [
  '<script>window.hacked = 1</script>',
  '<img src=x onerror="window.hacked = 1">',
  `<img src="${OUT}">`,
  '<img src="//outside.example/x">',
  '<img src="\\\\outside.example\\x">',
  '<img src="/\t/outside.example/x">',
  `<img srcset="${OUT} 1x">`,
  `<picture><source srcset="${OUT}"><img></picture>`,
  `<iframe src="${OUT}"></iframe>`,
  '<iframe srcdoc="<script>parent.hacked = 1</script>"></iframe>',
  `<object data="${OUT}"></object>`,
  `<embed src="${OUT}">`,
  `<video src="${OUT}" autoplay></video>`,
  `<audio src="${OUT}" autoplay></audio>`,
  `<link rel="stylesheet" href="${OUT}">`,
  `<link rel="preconnect" href="https://outside.example">`,
  `<meta http-equiv="refresh" content="0;url=${OUT}">`,
  `<base href="https://outside.example/">`,
  `<style>@import "${OUT}"; body { display: none }</style>`,
  `<p style="background: url(${OUT})">x</p>`,
  `<p style="background-image: url(${OUT})">x</p>`,
  `<p style="color: red; list-style: url(${OUT})">x</p>`,
  `<p style="font-family: a; src: url(${OUT})">x</p>`,
  '<div style="position: fixed; inset: 0; z-index: 9999; background-color: #fff">x</div>',
  '<div class="modal-wrapper MuiBackdrop-root MuiModal-root" style="font-size: 900vh">x</div>',
  '<p style="font-size: 99999px">x</p>',
  '<p style="letter-spacing: 99999px">xxxx</p>',
  '<p style="text-indent: 99999px">x</p>',
  `<form action="${OUT}"><input name="password"><button class="start-button">Sign in</button></form>`,
  `<a class="start-button" href="${OUT}">x</a>`,
  '<a href="javascript:window.hacked=1">x</a>',
  '<a href="java&#10;script:window.hacked=1">x</a>',
  '<svg onload="window.hacked = 1"><script>window.hacked = 1</script></svg>',
  `<svg><image href="${OUT}"/><use href="${OUT}#a"/></svg>`,
  '<math><mtext><table><mglyph><style><img src=x onerror="window.hacked = 1">',
  '<noscript><p title="</noscript><img src=x onerror=window.hacked=1>">',
  '<textarea></textarea><img src=x onerror="window.hacked = 1">',
  '<div id="root">x</div><div id="app-container">x</div>',
  `<img width="99999" height="99999" src="data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'><image href='${OUT}'/></svg>">`,
  '<b>'.repeat(16_000),
];

test('hostile messages are harmless to whoever reads them', async () => {
  expect(HOSTILE).toHaveLength(40);
  const id = await fileTicket('<img src=x onerror="window.hacked = 1">', ...HOSTILE, '<p>The last one</p>');
  const tooLong = { ticket_id: id, message: 'x'.repeat(1_000_000) };
  expect((await ada.post('/secured/messages', tooLong)).status).toBe(400);

  const desk = await dashboard.open(root, '/admin-dashboard?tab=3');
  await desk.getByRole('heading', { level: 1 }).waitFor();
  const outside: string[] = [];
  const own = new URL(dashboard.service.url).host;
  desk.context().on('request', (request) => {
    const { protocol, host } = new URL(request.url());
    if (protocol !== 'data:' && protocol !== 'blob:' && host !== own && !(protocol === 'file:' && !host))
      outside.push(request.url().slice(0, 200));
  });
  await go(desk, `/admin-dashboard/customer-support/${id}`);
  await desk.getByText('The last one').waitFor();
  await desk.waitForTimeout(500);
  expect(await messagesOf(id)).toHaveLength(41);
  // Every place of the window that is not the chat still belongs to the program.
  const faults = await desk.evaluate(() => {
    const chat = document.querySelector('main ol')!;
    const area = chat.getBoundingClientRect();
    const covered: string[] = [];
    for (let x = 5; x < innerWidth; x += 40)
      for (let y = 5; y < innerHeight; y += 20)
        if (x < area.left || y < area.top - 2)
          if (chat.contains(document.elementFromPoint(x, y))) covered.push(`${x},${y}`);
    return {
      covered,
      hacked: 'hacked' in window,
      forms: chat.querySelectorAll('form, input, iframe, script, style, svg image').length,
      wide: document.documentElement.scrollWidth > innerWidth,
    };
  });
  expect(faults).toEqual({ covered: [], hacked: false, forms: 0, wide: false });
  // Enter on any button looks for one to press.
  await desk.getByRole('button', { name: 'Send Message' }).focus();
  await desk.keyboard.press('Enter');
  await desk.waitForTimeout(300);
  expect(outside).toEqual([]);
  expect(desk.context().pages()).toHaveLength(1);
  await desk.context().close();
});

test('a mail is written, sent to chosen users and stands in the log', async () => {
  const desk = await dashboard.open(root, '/admin-dashboard?tab=6');
  await desk.getByRole('button', { name: 'Create Email' }).click();
  const dialog = desk.getByRole('dialog');
  await dialog.getByRole('textbox', { name: 'Name' }).fill('Spring news');
  await dialog.getByRole('textbox', { name: 'Email' }).click();
  await desk.keyboard.type('All is new');
  await dialog.getByRole('button', { name: 'Add Email' }).click();
  await desk.getByRole('button', { name: 'Review: Spring news' }).click();
  await dialog.getByLabel('Secret key').fill('open sesame');
  await dialog.getByRole('switch').click();
  await dialog.getByRole('combobox', { name: 'Select users' }).click();
  await desk.getByRole('option', { name: 'ada@example.org' }).click();
  await desk.keyboard.press('Escape');
  await dialog.getByRole('button', { name: 'Send Email' }).click();
  await desk.getByRole('button', { name: 'Yes' }).click();
  expect((await box.next(ada.email)).text).toContain('All is new');
  await desk.getByText('Email sent successfully.').waitFor();

  await root.patch(`/secured/users/${root.id}`, { emailSubscribe: true });
  box.state.refuse = [root.email];
  await desk.getByRole('button', { name: 'Review: Spring news' }).click();
  await dialog.getByLabel('Secret key').fill('open sesame');
  await dialog.getByRole('button', { name: 'Send Email' }).click();
  await desk.getByRole('button', { name: 'Yes' }).click();
  await desk.getByText('Emails sent: 1 of 2. The others are listed under “Email Logs”.').waitFor();
  await leavePicture(desk, 'support-sent-partly');
  box.state.refuse = false;

  await go(desk, '/admin-dashboard?tab=21');
  await desk
    .getByRole('row')
    .filter({ hasText: 'Spring news' })
    .getByRole('button', { name: 'View', exact: true })
    .first()
    .click();
  const frame = desk.frameLocator('iframe');
  await frame.getByText('All is new').waitFor();
  await desk.context().close();
});

test('a mail in the log loads nothing', async () => {
  const { db } = dashboard.service.service;
  db.change(
    'UPDATE mail_log SET body = ?',
    `<p>Shown</p><img src="${OUT}"><script>parent.hacked = 1</script><style>p { background: url(${OUT}) }</style>
     <meta http-equiv="refresh" content="0;url=${OUT}"><a href="${OUT}">leave</a>`,
  );
  const desk = await dashboard.open(root, '/admin-dashboard?tab=21');
  const outside: string[] = [];
  await desk.context().route('**outside.example**', (route) => {
    outside.push(route.request().url());
    return route.fulfill({ body: 'reached' });
  });
  await desk.getByRole('button', { name: 'View', exact: true }).first().click();
  const frame = desk.frameLocator('iframe');
  await frame.getByText('Shown').waitFor();
  await frame.getByText('leave').focus();
  // The link leads nowhere; a frame that tries to leave at once may never say that it got the key.
  const pressed = desk.keyboard.press('Enter').catch(() => {});
  await Promise.race([pressed, desk.waitForTimeout(5000)]);
  await desk.waitForTimeout(700);
  expect(outside).toEqual([]);
  await desk.context().close();
});

test('news show the day on which they were written, in every time zone', async () => {
  const desk = await dashboard.open(root, '/admin-dashboard?tab=14', { timezoneId: 'Pacific/Kiritimati' });
  await desk.getByRole('button', { name: 'Add Changelog' }).click();
  const dialog = desk.getByRole('dialog');
  await dialog.getByRole('textbox', { name: 'Title' }).fill('Spring');
  await dialog.getByRole('textbox', { name: 'Version' }).fill('2.1.0');
  await dialog.getByLabel('Date').fill('2026-03-01');
  await dialog
    .getByRole('textbox', { name: 'Examples for tags' })
    .fill("<p><span class='added'>Added</span> type {{ prefix }}sig</p>");
  await dialog.getByRole('button', { name: 'Create Changelog' }).click();
  await desk.getByText('Spring / 2.1.0').waitFor();
  await desk.context().close();
  for (const timezoneId of ['Pacific/Pago_Pago', 'Asia/Tokyo']) {
    const page = await dashboard.open(ada, '/changelogs', { timezoneId });
    await page.getByText('type ;sig').waitFor();
    expect(await page.getByRole('article').innerText()).toContain('01/03/2026');
    await page.context().close();
  }
});
