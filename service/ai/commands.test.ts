import { expect, test } from 'vitest';
import { startTestService } from '../testing/startTestService.ts';

test('AI commands travel with the account, up to one for each key', async () => {
  const service = await startTestService();
  const ann = await service.signUp('ann');
  const command = { name: 'Shorten', command: 'Make it shorter', invokingImediately: true };
  const { id } = (await ann.post('/secured/ai/commands', { ...command, keybind: 'CommandOrControl+Shift+A' }))
    .data;
  const account = async () => (await ann.get(`/secured/users/${ann.id}`)).data.aiCommands;
  expect(await account()).toMatchObject([
    { ...command, id, keybinds: ['CommandOrControl+Shift+A'], modelTier: 'rapid' },
  ]);

  const other = (await ann.post('/secured/ai/commands', { ...command, keybind: 'Shift+commandorcontrol+a' }))
    .code;
  expect(other).toBe('CONFLICT');
  expect((await ann.put(`/secured/ai/commands/${id}`, { keybind: null })).data.keybinds).toEqual([]);
  for (let count = 1; count < 50; count += 1) await ann.post('/secured/ai/commands', command);
  expect((await ann.post('/secured/ai/commands', command)).code).toBe('LIMIT_REACHED');

  const run = await ann.post('/secured/ai/run-command', { command: 'Shorten', content: 'text' });
  expect([run.status, run.code]).toEqual([501, 'NOT_CONFIGURED']);
  await service.stop();
});
