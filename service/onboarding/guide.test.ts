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
  expect((await act('complete', id)).data).toMatchObject({ eligible: false, progress: { step: 'done' } });
  expect((await act('saved', id)).status).toBe(409);
  await ann.delete(`/secured/resources/${id}`);
  expect((await ann.get('/secured/onboarding-guide')).data).toMatchObject({
    resource: null,
    resourceMissing: true,
  });
  await service.stop();
});

test('the guide is offered to newcomers only, and not again once it is closed', async () => {
  const service = await startTestService();
  const [ann, ben] = [await service.signUp('ann'), await service.signUp('ben')];
  const isEligible = async (client: typeof ann) =>
    (await client.get('/secured/onboarding-guide')).data.eligible;

  await ann.post('/secured/resources', snippet('own'));
  expect([await isEligible(ann), await isEligible(ben)]).toEqual([false, true]);
  await ben.patch('/secured/onboarding-guide', { action: 'dismiss' });
  expect(await isEligible(ben)).toBe(false);
  // Whoever asks for it gets it.
  await ann.patch('/secured/onboarding-guide', { action: 'start' });
  expect(await isEligible(ann)).toBe(true);
  await service.stop();
});
