import { expect, test } from 'vitest';
import { snippet } from '../testing/client.ts';
import { startTestService } from '../testing/startTestService.ts';

test('the guide goes from a first snippet to its first expansion, and no step can be skipped', async () => {
  const service = await startTestService();
  const ann = await service.signUp('ann');
  const act = (action: string, resourceId?: number) =>
    ann.patch('/secured/onboarding-guide', {
      action,
      ...(resourceId ? { resourceId: String(resourceId) } : {}),
    });

  expect((await ann.get('/secured/onboarding-guide')).data).toMatchObject({ eligible: true, progress: null });
  expect((await act('start')).data.progress).toMatchObject({ step: 'create', dismissed: false });
  expect((await act('saved', 999)).status).toBe(400);
  const { id } = (await ann.post('/secured/resources', snippet('first'))).data;
  expect((await act('complete', id)).status).toBe(409);
  expect((await act('saved', id)).data).toMatchObject({
    resource: { id: String(id), key: 'first', prefix: ';', type: 'text' },
    progress: { step: 'try', resourceId: String(id) },
  });
  expect((await act('complete', id)).data.progress.step).toBe('done');
  expect((await act('saved', id)).status).toBe(409);
  await ann.delete(`/secured/resources/${id}`);
  expect((await ann.get('/secured/onboarding-guide')).data).toMatchObject({
    resource: null,
    resourceMissing: true,
  });
  await service.stop();
});
