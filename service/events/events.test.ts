/** What an account's other computers, and other people's, are told of each change. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Client, type ReceivedEvent, snippet } from '../testing/client.ts';
import { startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
let ann: Client;
let bob: Client;
let boss: Client;
const heard: Record<'ann' | 'bob', ReceivedEvent[]> = { ann: [], bob: [] };

/** Ids of what earlier rows have made. */
const made: Record<string, number> = {};

beforeAll(async () => {
  service = await startTestService();
  [ann, bob, boss] = [await service.signUp('ann'), await service.signUp('bob'), await service.signUp('boss')];
  service.service.db.update('accounts', boss.id, { roles: JSON.stringify(['ROLE_USER', 'ROLE_ADMIN']) });
  // Each listens on another computer than the one where things are done.
  heard.ann = (await (await service.signIn(ann.email)).listen()).events;
  heard.bob = (await (await service.signIn(bob.email)).listen()).events;
});
afterAll(() => service.stop());

const settings = (change: object) => () => ann.patch(`/secured/users/${ann.id}`, change);
const administer = (change: object) => () => boss.put(`/secured/admin/users/${ann.id}`, change);
const make = (name: string, path: string, body: () => object) => async () => {
  const reply = await ann.post(path, body());
  made[name] = reply.data?.id;
  return reply;
};

const UPDATED = ['account_updated'];
const FOLDERS = ['folders_changed'];
const TEAMS = ['teams_changed'];
const CHANGED = 'resource_changed';
const DELETED = 'resource_deleted';
const JOINED = 'team_membership_changed';

interface Row {
  what: string;
  act(): Promise<{ status: number }>;
  ann?: string[];
  bob?: string[];
}

const rows: Row[] = [
  { what: 'a language', act: settings({ language: 'de' }), ann: UPDATED },
  { what: 'the same language again', act: settings({ language: 'de' }) },
  { what: 'a name', act: settings({ fullName: 'Ann Other' }), ann: UPDATED },
  {
    what: 'several settings at once',
    act: settings({ theme: 'light', fullName: 'Ann', triggersState: { activationMode: 'hotkey' } }),
    ann: UPDATED,
  },
  { what: 'a greeting that was closed', act: settings({ tutorialDone: true }), ann: UPDATED },
  {
    what: 'the answer about usage data',
    act: settings({ telemetryConsent: 'denied' }),
    ann: ['account_updated', 'telemetry_consent_updated'],
  },
  { what: 'roles', act: administer({ roles: ['ROLE_USER', 'ROLE_CUSTOMER_SUPPORT'] }), ann: UPDATED },
  { what: 'a name, by an administrator', act: administer({ fullName: 'Ann III' }), ann: UPDATED },

  // What the service counts by itself.
  {
    what: 'an expansion of the tutorial',
    act: () => ann.post('/secured/statistics/increment', { resources_success: true, demo: true }),
  },
  {
    what: 'how the tutorial ended',
    act: () => ann.post('/secured/tutorial-outcome', { outcome: 'finished' }),
  },
  { what: 'reading the account', act: () => ann.get(`/secured/users/${ann.id}`) },

  {
    what: 'a new AI command',
    act: make('command', '/secured/ai/commands', () => ({ name: 'Shorter', command: 'Make it shorter.' })),
    ann: ['ai_commands_changed'],
  },
  {
    what: 'a deleted AI command',
    act: () => ann.delete(`/secured/ai/commands/${made.command}`),
    ann: ['ai_commands_changed'],
  },

  {
    what: 'a new folder',
    act: make('folder', '/secured/resource-folders', () => ({ name: 'Mail' })),
    ann: FOLDERS,
  },
  {
    what: 'a folder’s name',
    act: () => ann.put(`/secured/resource-folders/${made.folder}`, { name: 'Letters' }),
    ann: FOLDERS,
  },
  {
    what: 'a folder in the trash',
    act: () => ann.delete(`/secured/resource-folders/${made.folder}`),
    ann: FOLDERS,
  },
  {
    what: 'a folder that comes back',
    act: () => ann.post(`/secured/resource-folders-restore/${made.folder}`),
    ann: FOLDERS,
  },
  {
    what: 'a new snippet',
    act: make('snippet', '/secured/resources', () => snippet('one')),
    ann: [CHANGED],
  },
  {
    what: 'a snippet in the trash',
    act: () => ann.delete(`/secured/resources/${made.snippet}`),
    ann: [DELETED],
  },
  {
    what: 'a snippet that comes back',
    act: () => ann.post(`/secured/resources-restore/${made.snippet}`),
    ann: [CHANGED],
  },
  {
    what: 'a snippet in the trash that then goes for good',
    act: async () => {
      await ann.delete(`/secured/resources/${made.snippet}`);
      return ann.delete(`/secured/resources/${made.snippet}?force=true`);
    },
    ann: [DELETED, DELETED],
  },

  {
    what: 'a new team',
    act: make('team', '/secured/teams', () => ({ name: 'Support' })),
    ann: [JOINED, ...TEAMS],
  },
  {
    what: 'an invitation into a team',
    act: make('member', '/secured/team-users', () => ({ email: bob.email, teamId: made.team })),
    ann: TEAMS,
    bob: ['invitation_sent'],
  },
  {
    what: 'an invitation that is accepted',
    act: () => bob.post(`/secured/accept-invitation/${made.member}`, { status: 'ACCEPTED' }),
    ann: TEAMS,
    bob: [JOINED, ...TEAMS],
  },
  {
    what: 'a team’s name',
    act: () => ann.put(`/secured/teams/${made.team}`, { name: 'Help' }),
    ann: [CHANGED, ...TEAMS],
    bob: [CHANGED, ...TEAMS],
  },
  {
    what: 'a member who leaves',
    act: () => bob.post(`/secured/exit-team/${made.team}`),
    ann: TEAMS,
    bob: [DELETED, JOINED],
  },

  {
    what: 'a company with its administrator',
    act: async () => {
      const reply = await boss.post('/secured/admin/companies', {
        name: 'Globex',
        company_admin_user_id: ann.id,
      });
      made.company = reply.data.id;
      return reply;
    },
    ann: [...UPDATED, JOINED],
  },
  {
    what: 'somebody who comes into the company',
    act: () => boss.post(`/secured/admin/users/${bob.id}/company`, { companyId: made.company }),
    ann: TEAMS,
    bob: [...UPDATED, JOINED],
  },
  {
    what: 'the company’s address',
    act: () => ann.put(`/secured/update-own-company/${made.company}`, { address: 'Main Street 1' }),
    ann: UPDATED,
    bob: UPDATED,
  },
  {
    what: 'a colleague’s name',
    act: () => ann.put(`/secured/company-users/${bob.id}`, { fullName: 'Bob Other' }),
    ann: TEAMS,
    bob: UPDATED,
  },
  {
    what: 'somebody who leaves the company',
    act: () => bob.post(`/secured/exit-company/${made.company}`),
    ann: TEAMS,
    bob: [...UPDATED, JOINED],
  },
];

test('each change is told once, to all who see it, and what the service counts by itself to nobody', async () => {
  const told = async (name: keyof typeof heard) => {
    const events = heard[name];
    const isLast = (event: ReceivedEvent) => event.name === 'end';
    await expect.poll(() => events.some(isLast)).toBe(true);
    const names = events.splice(0, events.findIndex(isLast) + 1).map((event) => event.name);
    return names.slice(0, -1).toSorted();
  };
  const tellEnd = () => service.service.events.toAccounts([ann.id, bob.id], 'end');
  tellEnd();
  await Promise.all([told('ann'), told('bob')]);

  for (const { what, act, ann: forAnn = [], bob: forBob = [] } of rows) {
    const { status } = await act();
    tellEnd();
    expect([what, status < 300, await told('ann'), await told('bob')]).toEqual([
      what,
      true,
      forAnn.toSorted(),
      forBob.toSorted(),
    ]);
  }
});
