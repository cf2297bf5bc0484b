import { expect, test } from 'vitest';
import { PASSWORD, startTestService } from '../testing/startTestService.ts';

test('an example is suggested, declined, improved and accepted, and then belongs to everybody', async () => {
  const service = await startTestService({
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  const root = await service.signIn('root@example.org');
  const [ann, bob] = [await service.signUp('ann'), await service.signUp('bob')];
  const categories = (await ann.get('/secured/resource-categories')).data;
  expect(categories.map(({ name }: { name: string }) => name)).toHaveLength(10);

  const body = {
    name: 'Thanks',
    type: 'text',
    value: '<p>Thanks!</p>',
    tag: ['Mail', 'mail', 'polite'],
    categoryId: categories[3].id,
    status: 'active',
  };
  const { id, status, tag } = (await ann.post('/secured/resource-examples', body)).data;
  expect({ status, tag }).toEqual({ status: 'pending', tag: ['mail', 'polite'] });
  expect((await bob.get('/secured/resource-examples/?q=Thanks')).data).toEqual([]);
  expect((await bob.delete(`/secured/resource-examples/${id}`)).status).toBe(404);

  const review = (decision: object) =>
    root.patch(`/secured/admin/resource-examples/${id}`, { ...body, ...decision });
  await review({ status: 'declined', reason: 'Too short' });
  expect((await ann.get(`/secured/resource-examples/?userId=${ann.id}&status=declined`)).data[0].reason).toBe(
    'Too short',
  );
  expect((await ann.delete(`/secured/resource-examples/${id}`)).status).toBe(403);
  expect(
    (await ann.patch(`/secured/resource-examples/${id}`, { ...body, value: '<p>Thank you!</p>' })).data
      .status,
  ).toBe('pending');
  await review({ status: 'active' });

  const found = async (query: string) =>
    Number(
      (await bob.get(`/secured/resource-examples/?page=1&pageSize=20&${query}`)).headers.get('x-total-count'),
    );
  expect(await found('tags=Mail,polite')).toBe(1);
  expect(await found('tags=mail,rude')).toBe(0);
  expect(await found(`tags=polite&categoryId=${categories[0].id}`)).toBe(0);
  expect((await bob.get('/secured/tags/?q=POLI')).data).toEqual([{ name: 'polite', usageCount: 1 }]);
  expect((await ann.get('/secured/accepted-resource-examples')).data).toBe(1);
  expect((await ann.patch(`/secured/resource-examples/${id}`, body)).status).toBe(403);
  await service.stop();
});

test('every category has examples from the start, each of which can become a snippet', async () => {
  const service = await startTestService();
  const ann = await service.signUp('ann');
  const examples = (await ann.get('/secured/resource-examples/?page=1')).data;
  const byCategory = Map.groupBy(examples, ({ category }: { category: string }) => category);
  expect([...byCategory.values()].map((rows) => rows.length >= 6)).toEqual(Array(10).fill(true));
  for (const [index, { name, type, value, language, tag }] of examples.entries()) {
    expect(tag.every((text: string) => /^[a-z\d+#.-]{1,35}$/.test(text))).toBe(true);
    if (type === 'text') expect(value).not.toMatch(/\{(?:me|email|today|in30days)\}|\*\*/);
    const body = { name, type, value, language, key: `e${index}` };
    expect((await ann.post('/secured/resources', body)).status, name).toBe(201);
  }
  await service.stop();
});
