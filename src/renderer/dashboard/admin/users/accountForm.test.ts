import { expect, test, vi } from 'vitest';
import type { AdminAccount } from '#renderer/dashboard/data/adminRecords.ts';
import { type AccountForm, accountFormOf, changesOf } from './accountForm.ts';

const account = {
  id: 7,
  fullName: 'Ada',
  roles: ['ROLE_USER', 'ROLE_CUSTOMER_SUPPORT'],
  telemetryConsent: null,
  bannedDate: null,
  triggersState: { offReminder: true, resourceTrigger: null, suggestFlags: { recall: false, tuning: {} } },
} as unknown as AdminAccount;

test.each<[Partial<AccountForm>, object]>([
  [{}, {}],
  [{ fullName: 'Ada L.' }, { fullName: 'Ada L.' }],
  [{ role: 'ROLE_ADMIN' }, { roles: ['ROLE_USER', 'ROLE_ADMIN', 'ROLE_CUSTOMER_SUPPORT'] }],
  [{ isSupport: false }, { roles: ['ROLE_USER'] }],
  [{ telemetryGranted: true }, { telemetryConsent: 'granted' }],
  [{ activationMode: 'hotkey' }, { triggersState: { activationMode: 'hotkey' } }],
  [{ recallFlag: true }, { triggersState: { suggestFlags: { recall: true } } }],
])('who changes %j sends %j and nothing else', (change, sent) => {
  expect(changesOf(account, change)).toEqual(sent);
});

test('a ban that is lifted is sent as none', () => {
  const banned = { ...account, bannedDate: '2026-01-02T03:04:05.000Z' };
  expect(accountFormOf(banned).bannedDate).toBe('2026-01-02');
  expect(changesOf(banned, { bannedDate: '' })).toEqual({ bannedDate: null });
});

test.each(['America/Los_Angeles', 'Pacific/Auckland', 'UTC'])(
  'the day named is banned to its end in %s',
  (zone) => {
    vi.stubEnv('TZ', zone);
    const { openaiBanUntil } = changesOf(account, { openaiBanUntil: '2030-01-02' });
    expect(new Date(openaiBanUntil!).getTime()).toBe(new Date(2030, 0, 3).getTime() - 1);
    expect(accountFormOf({ ...account, openaiBanUntil }).openaiBanUntil).toBe('2030-01-02');
    vi.unstubAllEnvs();
  },
);
