import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '../testing/client.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
let ann: Client;

beforeAll(async () => {
  service = await startTestService();
  ann = await service.signUp('ann');
});
afterAll(() => service.stop());

test('trigger settings are merged field by field, and the server keeps its own', async () => {
  const save = (triggersState: object) => ann.patch(`/secured/users/${ann.id}`, { triggersState });
  await save({ activationMode: 'hotkey' });
  const { status, data } = await save({ resourceTrigger: false, inlinePrefix: '!', demoExpansions: 99 });
  expect(status).toBe(200);
  expect(data.email).toBe(ann.email);
  expect(data.triggersState).toMatchObject({
    activationMode: 'hotkey',
    resourceTrigger: false,
    inlinePrefix: ';',
    demoExpansions: 0,
  });
});

test('a whole account can be sent back, and nothing in it raises its rights', async () => {
  const whole = (await ann.get(`/secured/users/${ann.id}`)).data;
  const { status, data } = await ann.put(`/secured/users/${ann.id}`, {
    ...whole,
    fullName: 'Ann the Second',
    theme: 'light',
    isSystemTheme: true,
    roles: ['ROLE_ADMIN'],
    companyId: 1,
    credits: { aiCredits: 1e6 },
  });
  expect(status).toBe(200);
  expect(data).toEqual({
    ...whole,
    fullName: 'Ann the Second',
    updatedAt: data.updatedAt,
    updated_at: data.updatedAt,
    serverTime: data.serverTime,
  });
});

test('expansions are counted, those of the tutorial also by themselves', async () => {
  const count = (body: object) =>
    ann.post('/secured/statistics/increment', { resources_success: true, ...body });
  await count({ chars_saved: 12 });
  await count({ demo: true, demoPart: 'bare' });
  expect((await ann.get(`/secured/statistics/${ann.id}`)).data).toMatchObject({
    resources_success: 2,
    resources_count: 2,
  });
  const { triggersState } = (await ann.get(`/secured/users/${ann.id}`)).data;
  expect(triggersState).toMatchObject({ demoExpansions: 1, demoBareExpansions: 1, demoLaterExpansions: 0 });
});

test('deleting the account takes the right password and leaves nothing behind', async () => {
  const gone = await service.signUp('gone');
  const remove = (change: object) =>
    gone.post(`/secured/users/delete-own/${gone.id}`, {
      email: gone.email,
      password: PASSWORD,
      confirmPassword: PASSWORD,
      reason_code: 'personal',
      ...change,
    });
  expect((await remove({ email: ann.email })).status).toBe(400);
  expect((await remove({ password: 'x', confirmPassword: 'x' })).code).toBe('WRONG_PASSWORD');
  expect((await remove({})).data).toEqual({ deleted: true });
  expect((await gone.get(`/secured/users/${gone.id}`)).code).toBe('AUTH_SESSION_INVALIDATED');
  const { db } = service.service;
  expect(db.value('SELECT count(*) FROM snippets WHERE user_id = ?', gone.id)).toBe(0);
  expect(db.one('SELECT reason_code, snippets FROM churn_reasons')).toEqual({
    reason_code: 'personal',
    snippets: 2,
  });
});
