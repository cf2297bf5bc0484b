/** Every screen of the dashboard, and somebody for whom none of them is empty. */
import type { Page } from 'playwright-core';
import { poolFor, settleRun } from '#service/ai/credits.ts';
import { type Client, snippet } from '#service/testing/client.ts';
import { type Dashboard, notifyPage } from './dashboard.ts';

export interface Screen {
  name: string;
  path: string;
  signedOut?: true;
  /** Brings the screen into the state that is looked at. */
  prepare?(page: Page): Promise<unknown>;
}

const shows = (text: string) => (page: Page) => page.getByText(text).first().waitFor();

/** In windows of this size a menu holds what isn't used every day. */
const chooseMore = async (page: Page, name: string) => {
  await page.getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name }).click();
};

export const SCREENS: Screen[] = [
  { name: 'welcome', path: '/auth/welcome', signedOut: true },
  { name: 'sign-in', path: '/auth/login', signedOut: true },
  {
    name: 'sign-up with faults',
    path: '/auth/create-account',
    signedOut: true,
    prepare: (page) => page.locator('button[type=submit]').click(),
  },
  { name: 'forgotten password', path: '/auth/forgot-password', signedOut: true },
  { name: 'snippets', path: '/manage-resources' },
  {
    name: 'guide to the first snippet',
    path: '/manage-resources',
    prepare: async (page) => {
      await page.evaluate(() =>
        fetch(`${window.tandrivel!.apiServer}/api/v1/secured/onboarding-guide`, {
          method: 'PATCH',
          headers: {
            'content-type': 'application/json',
            authorization: `Bearer ${localStorage.getItem('accessToken')}`,
          },
          body: JSON.stringify({ action: 'start' }),
        }),
      );
      await page.reload();
      await page.getByText('Finish your first snippet').waitFor();
    },
  },
  {
    name: 'account menu',
    path: '/manage-resources',
    prepare: (page) => page.getByRole('button', { name: 'Profile' }).click(),
  },
  {
    name: 'new snippet',
    path: '/manage-resources',
    prepare: async (page) => {
      await page.getByRole('button', { name: 'Create Snippet' }).click();
      await page.getByRole('dialog').getByRole('textbox').first().waitFor();
    },
  },
  {
    name: 'choice list',
    path: '/manage-resources',
    prepare: async (page) => {
      await page.getByRole('button', { name: 'Create Snippet' }).click();
      await page.getByRole('button', { name: 'Add Choice' }).click();
      await page.getByRole('button', { name: 'Option 1' }).focus();
    },
  },
  {
    name: 'question before a deletion',
    path: '/manage-resources',
    prepare: async (page) => {
      await page.getByRole('button', { name: /^⟦?Delete.*: My e-mail/ }).click();
      await page.getByRole('dialog').getByRole('button').first().waitFor();
    },
  },
  {
    name: 'preview of an import',
    path: '/manage-resources',
    prepare: async (page) => {
      await chooseMore(page, 'Import Snippets');
      const file = {
        name: 'a.csv',
        mimeType: 'text/csv',
        buffer: Buffer.from(';a,x\n:b:,y\n;a,z\n;c d,x\n'),
      };
      await page.locator('input[type=file]').setInputFiles(file);
      await page.getByText('Snippets found in a.csv').waitFor();
    },
  },
  {
    name: 'folders',
    path: '/manage-resources',
    prepare: async (page) => {
      await chooseMore(page, 'Folders Management');
      await page.getByRole('gridcell', { name: 'Letters', exact: true }).waitFor();
    },
  },
  {
    name: 'a folder',
    path: '/manage-resources',
    prepare: async (page) => {
      await chooseMore(page, 'Folders Management');
      await page.getByRole('button', { name: /^⟦?Edit.*: Letters/ }).click();
      await page.getByText(/out of.* 200/).waitFor();
    },
  },
  {
    name: 'trash',
    path: '/manage-resources',
    prepare: async (page) => {
      await chooseMore(page, 'Trash');
      await page.getByText('Say goodbye').waitFor();
    },
  },
  { name: 'example categories', path: '/resource-center' },
  { name: 'examples', path: '/resource-center/4' },
  { name: 'suggesting an example', path: '/resource-center?tabNumber=1' },
  { name: 'AI commands', path: '/ai-commands' },
  {
    name: 'new AI command',
    path: '/ai-commands',
    prepare: async (page) => {
      await page.getByRole('button', { name: 'Create Command' }).click();
      await page.getByRole('dialog').getByRole('checkbox').check();
    },
  },
  {
    name: 'usage and credits',
    path: '/usage',
    prepare: (page) => page.getByText('Correct it').waitFor(),
  },
  {
    name: 'recent results',
    path: '/usage',
    prepare: (page) => page.getByRole('tab', { name: 'Recent Results' }).click(),
  },
  {
    name: 'AI settings',
    path: '/profile?tab=ai',
    prepare: (page) => page.getByRole('region', { name: 'AI credits' }).waitFor(),
  },
  {
    name: 'fine-tuned suggestions',
    path: '/profile?tab=ai',
    prepare: (page) => page.getByRole('button', { name: 'Fine-tune' }).click(),
  },
  {
    name: 'list of AI commands',
    path: '/manage-resources',
    prepare: async (page) => {
      await page.getByRole('button', { name: 'Profile' }).click();
      await page.getByRole('menuitem', { name: 'Your AI Commands' }).click();
      await page.getByRole('button', { name: 'Show' }).waitFor();
    },
  },
  {
    name: 'diagnostics',
    path: '/triggers',
    prepare: async (page) => {
      await page.getByRole('button', { name: 'Not working? Send diagnostics' }).click();
      await page.getByRole('dialog').getByText('app: snapshot unavailable').waitFor();
    },
  },
  { name: 'invitations of friends', path: '/referrals' },
  { name: 'activation', path: '/triggers' },
  { name: 'settings', path: '/profile' },
  { name: 'account', path: '/profile?tab=account' },
  { name: 'devices', path: '/profile?tab=devices' },
  { name: 'new password', path: '/change-password' },
  { name: 'notices', path: '/notices-and-acknowledgements' },
  {
    name: 'help',
    path: '/customer-support',
    prepare: (page) => page.getByRole('button', { name: 'Nothing is pasted' }).first().waitFor(),
  },
  {
    name: 'a new ticket',
    path: '/customer-support',
    prepare: async (page) => {
      await page.getByRole('button', { name: 'Create Ticket' }).click();
      await page.locator('form').getByRole('button', { name: 'Create Ticket' }).click();
      await page.getByRole('textbox', { name: 'Enter a message' }).click();
    },
  },
  {
    name: 'a ticket',
    path: '/customer-support/1',
    prepare: (page) => page.getByText('It does nothing').hover(),
  },
  { name: 'questions', path: '/faq', prepare: (page) => page.getByText('Why does my snippet').click() },
  { name: 'news', path: '/changelogs', prepare: (page) => page.getByText('2.1.0').waitFor() },
  { name: 'teams', path: '/teams', prepare: (page) => page.getByText('Support').waitFor() },
  { name: 'a new team', path: '/teams/add' },
  {
    name: 'a team',
    path: '/teams/1',
    prepare: async (page) => {
      await page.getByText('guest@example.org').waitFor();
      await page.getByRole('button', { name: 'Add New Member' }).click();
    },
  },
  {
    name: 'snippets of teams',
    path: '/teams/resources',
    prepare: (page) => page.getByText(';late').waitFor(),
  },
  {
    name: 'a new snippet for a team',
    path: '/teams/resources',
    prepare: async (page) => {
      await page.getByRole('button', { name: 'Create Snippet' }).click();
      await page.getByRole('dialog').getByRole('textbox').first().waitFor();
    },
  },
  {
    name: 'a company',
    path: '/company/details',
    prepare: (page) => page.getByLabel('Company industry').waitFor(),
  },
  {
    name: 'people of a company',
    path: '/company/users',
    prepare: (page) => page.getByRole('gridcell').first().waitFor(),
  },
  {
    name: 'a new user of a company',
    path: '/company/users/list',
    prepare: async (page) => {
      await page.getByRole('button', { name: 'Create User' }).click();
      await page.getByRole('dialog').getByRole('textbox').first().waitFor();
    },
  },
  {
    name: 'invitations to a company',
    path: '/company/users/invitations',
    prepare: (page) => page.getByText('guest@example.org').waitFor(),
  },
  { name: 'teams of a company', path: '/company/teams', prepare: (page) => page.getByText('Desk').waitFor() },
  { name: 'console users', path: '/admin-dashboard?tab=1', prepare: shows('Total users') },
  { name: 'console suspended users', path: '/admin-dashboard?tab=5', prepare: shows('Creation Date') },
  { name: 'console companies', path: '/admin-dashboard?tab=7', prepare: shows('Industry') },
  { name: 'console triggers', path: '/admin-dashboard?tab=8', prepare: shows('CommandOrControl+F8') },
  { name: 'console credits', path: '/admin-dashboard?tab=12', prepare: shows('Speech Credits') },
  { name: 'console settings', path: '/admin-dashboard?tab=15', prepare: shows('PostHog Enabled') },
  { name: 'console maintenance', path: '/admin-dashboard?tab=18', prepare: shows('Recent windows') },
  {
    name: 'console user',
    path: '/admin-dashboard/users/1',
    prepare: (page) => page.getByRole('combobox').first().waitFor(),
  },
  {
    // Stays above the screens that follow.
    name: 'an update that waits',
    path: '/profile',
    prepare: async (page) => {
      // The screen before it has no frame that would hear of it.
      await page.getByRole('switch', { name: 'Activate Tandrivel Raradi' }).waitFor();
      await notifyPage(page, 'UpdateAvailableNotice', { version: '2.0.0' });
      await page.getByText('Version 2.0.0 is ready').waitFor();
    },
  },
  {
    // The last one: the page stays as it is.
    name: 'no account to be had',
    path: '/manage-resources',
    prepare: async (page) => {
      await page.route('**/secured/users/*', (route) => route.fulfill({ status: 400, json: {} }));
      await page.reload();
      await page.getByRole('alert').waitFor();
    },
  },
];

/** Somebody who has used everything once. */
export const signUpAda = async (dashboard: Dashboard): Promise<Client> => {
  const ada = await dashboard.service.signUp('ada');
  await ada.post('/secured/resource-folders', { name: 'Letters' });
  await ada.post('/secured/ai/commands', { name: 'Correct', command: 'Correct it', keybind: 'F8' });
  const { service } = dashboard.service;
  const run = { featureType: 'ai_command', status: 'failed', commandText: 'Correct it' } as const;
  settleRun(service, poolFor(service, ada.id, 'user'), 'ai', run);
  const ticket = { title: 'Nothing is pasted', type: 'issue', message: '' };
  const { id } = (await ada.post('/secured/tickets', ticket)).data;
  await ada.post('/secured/messages', { ticket_id: id, message: '<p>It does nothing.</p>' });
  const now = new Date().toISOString();
  const times = { created_at: now, updated_at: now };
  const company = service.db.insert('companies', { name: 'Globex', company_admin_user_id: ada.id, ...times });
  service.db.update('accounts', ada.id, {
    company_id: company,
    roles: JSON.stringify(['ROLE_USER', 'ROLE_COMPANY_ADMIN', 'ROLE_ADMIN']),
  });
  const guest = { email: 'guest@example.org' };
  await ada.post('/secured/invitations', guest);
  const team = (await ada.post('/secured/teams', { name: 'Support' })).data;
  await ada.post('/secured/team-users', { ...guest, teamId: team.id });
  await ada.post('/secured/resources', snippet('late', { teamId: team.id }));
  await ada.post('/secured/company-teams', { name: 'Desk' });
  service.db.insert('changelogs', {
    title: 'Spring',
    version: '2.1.0',
    date: '2026-03-01T00:00:00.000Z',
    created_at: '',
    updated_at: '',
    description: ['added', 'fixed', 'improved', 'deprecated', 'removed', 'other']
      .map((tag) => `<p><span class="${tag}">${tag}</span> a text</p>`)
      .join(''),
  });
  return ada;
};

/** What the screen before has opened, also one dialog over the other, and a form that has been filled in. */
const closeDialogs = async (page: Page) => {
  const discard = page.getByRole('dialog').getByRole('button', { name: 'Discard' });
  for (let n = 0; n < 5 && (await page.getByRole('dialog').count()) > 0; n += 1) {
    // On a busy machine an answered question still shows for a moment.
    if (await discard.isVisible()) await discard.click({ timeout: 2000 }).catch(() => {});
    else await page.keyboard.press('Escape');
    await page.waitForTimeout(300);
  }
};

export const show = async (page: Page, { path, prepare }: Screen) => {
  await closeDialogs(page);
  await page.evaluate((to) => window.location.assign(`#${to}`), path);
  await page.getByRole('heading', { level: 1 }).waitFor();
  await prepare?.(page);
  // The pointer may still lie on a button, from the screen before.
  await page.mouse.move(0, 0);
};
