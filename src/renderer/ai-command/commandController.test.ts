// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { authService } from '#renderer/foundation/authService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeRequest, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import type { ResultRetention } from '#shared/records.ts';
import { createCommandController } from './commandController.ts';
import { createCommandWindowStore } from './store.ts';

const DATA = {
  accelerator: 'F8',
  command: 'Correct it',
  name: 'Correct',
  selectedText: 'teh fox',
  selectedHtml: '<p>teh <b>fox</b></p>',
  selectedRtf: '',
  loading: true,
  timestamp: 1,
};

let retention: ResultRetention;
let aiCredits: number;
let mayInsert: boolean;
let run: (request: FakeRequest) => object | Promise<object>;
let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let controller: ReturnType<typeof createCommandController>;

beforeEach(() => {
  localStorage.clear();
  authService.authenticate({ id: 1, email: 'a@b.c', accessToken: 't' });
  retention = 'off';
  aiCredits = 100;
  mayInsert = true;
  run = ({ body }) => ({
    content: (body as { content: string }).content.replace('teh', 'the'),
    plain: '',
    credits_charged: 2,
    credits_left: { ai: 98 },
    model: 'm',
  });
  bridge = installFakeBridge({
    syncSessionProfile: { id: 1 },
    initResultHistoryForUser: () => ({ ok: true, retention }),
    readResultHistoryRetention: () => ({ ok: true, retention }),
    storeResultHistoryEntry: { ok: true, retention: '7d', data: null },
    writeClipboardText: { ok: true },
    mayInsertAICommandAnswer: () => mayInsert,
  });
  server = installFakeServer(async (request) =>
    request.path.endsWith('run-command')
      ? { body: { data: await run(request) } }
      : { body: { data: { aiCredits, aiSpeechCredits: 0 } } },
  );
  controller = createCommandController(createCommandWindowStore());
});
const runs = () => server.requests.filter(({ path }) => path.endsWith('run-command'));
const pasted = () => bridge.payloadsOf('pasteAICommandResult') as { resource: { value: object } }[];

test('the answer takes the place of the marked text, in its formatting', async () => {
  retention = '7d';
  await controller.load(DATA);
  await controller.run();
  expect(runs()[0]!.body).toMatchObject({
    command: 'Correct it',
    content: '[S0]teh [/S0]\n[S1]fox[/S1]',
    useSegmentation: true,
    segmentCount: 2,
    billingType: 'user',
    commandSource: 'saved',
  });
  expect(controller.state()).toMatchObject({ phase: 'answered', cost: { used: 2 } });
  expect(bridge.payloadsOf('relayCreditsState')).toEqual([{ userAiCredits: 98 }]);
  await vi.waitFor(() =>
    expect(bridge.payloadsOf('storeResultHistoryEntry')).toMatchObject([
      {
        featureType: 'ai_command',
        commandName: 'Correct',
        inputText: 'teh fox',
        outputText: 'the fox',
        credits: 2,
      },
    ]),
  );
  controller.next();
  expect(pasted()[0]!.resource.value).toEqual({ html: '<p>the <b>fox</b></p>', text: 'the fox', rtf: '' });
  // Kept results need no copy.
  controller.leave();
  expect(bridge.names()).not.toContain('writeClipboardText');
});

test('a command that runs at once pastes by itself, also where nothing is formatted', async () => {
  await controller.load({ ...DATA, selectedHtml: '', invokingImediately: true });
  expect(runs()[0]!.body).toMatchObject({ content: 'teh fox', useSegmentation: false });
  expect(pasted()[0]!.resource.value).toEqual({ html: '', text: 'the fox', rtf: '' });
});

test('a "[S1]" of the user’s own stays, at the price of the formatting', async () => {
  const own = { selectedText: 'teh [S1] fox', selectedHtml: '<p>teh [S1] <b>fox</b></p>' };
  await controller.load({ ...DATA, ...own, invokingImediately: true });
  expect(runs()[0]!.body).toMatchObject({ content: 'teh [S1] fox', useSegmentation: false });
  expect(pasted()[0]!.resource.value).toMatchObject({ text: 'the [S1] fox' });
});

test.each([
  // As Firefox, LibreOffice and Chromium copy a word with the blank behind or before it.
  ['teh ', '<meta charset="utf-8">teh ', 'the '],
  ['teh ', '<html><body><p>teh \n</p></body></html>', '<p>the </p>'],
  ['teh ', '<span>teh<span> </span></span>', '<span>the <span></span></span>'],
  [' teh', '<html><head><style>p{}</style></head><body><p> teh</p>', '<style>p{}</style><p>&nbsp;the</p>'],
  ['a\nteh ', '<p>a</p>\n<p>teh </p>', '<p>a</p><p>the&nbsp;</p>'],
  ['    \u2022 teh', '<ul><li><p>teh</p></li></ul>', '<ul><li><p>the</p></li></ul>'],
])('the blank around %j stays', async (selectedText, selectedHtml, html) => {
  await controller.load({ ...DATA, selectedText, selectedHtml, invokingImediately: true });
  const text = selectedText.replace('teh', 'the').replace(/^ +\u2022 /, '');
  expect(pasted()[0]!.resource.value).toMatchObject({ html, text });
});

/** A command that runs at once, with its answer given by hand. */
const typeBehind = async (text: string) => {
  const answer = Promise.withResolvers<object>();
  run = () => answer.promise;
  const loaded = controller.load({ ...DATA, invokingImediately: true });
  await vi.waitFor(() => expect(runs()).toHaveLength(1));
  controller.typeOn(text);
  return (given: object) => {
    answer.resolve(given);
    return loaded;
  };
};
const typedBehind = () => bridge.payloadsOf('typeBehindMarkedText');

test('what is typed behind the hotkey of such a command follows the answer, with its last accent', async () => {
  const answer = await typeBehind(' <caf');
  controller.setComposing(true);
  const inserted = answer({ content: '[S0]the [/S0][S1]fox[/S1]' });
  await vi.waitFor(() => expect(server.requests.length).toBeGreaterThan(1));
  expect(pasted()).toEqual([]);
  controller.typeOn(' <café');
  controller.setComposing(false);
  await inserted;
  expect(pasted()[0]!.resource.value).toEqual({
    html: '<p>the <b>fox</b> &lt;café</p>',
    text: 'the fox <café',
    rtf: '',
  });
});

test.each([
  ['fails', { content: ' ' }, () => controller.close()],
  ['is cancelled', null, () => controller.close()],
  ['is left with its window', null, () => controller.leave()],
  ['brings half an answer', { content: 'the', truncated: true }, () => controller.copyAndClose()],
])('it follows the marked text when the command %s', async (_, given, end) => {
  const answer = await typeBehind(' and so on');
  if (given) await answer(given);
  await end();
  expect([typedBehind(), pasted()]).toEqual([[{ typed: ' and so on', wasLeft: false }], []]);
});

test('it waits for another try, but not for another text', async () => {
  const answer = await typeBehind(' and so on');
  await answer({ content: ' ' });
  run = () => ({ content: '[S0]the [/S0][S1]fox[/S1]' });
  await controller.load({ ...DATA, invokingImediately: true });
  expect(pasted()[0]!.resource.value).toMatchObject({ text: 'the fox and so on' });

  mayInsert = false;
  await controller.load({ ...DATA, invokingImediately: true });
  controller.typeOn(' and more');
  await controller.load({ ...DATA, selectedText: 'another' });
  // Nobody has used the answer, and what is on the clipboard is the user's own.
  await vi.waitFor(() => expect(controller.state().leftOver).toBe('the fox and more'));
  expect([typedBehind(), bridge.names().includes('writeClipboardText')]).toEqual([[], false]);
  await controller.copyLeftOver();
  expect(bridge.payloadsOf('writeClipboardText')).toEqual(['the fox and more']);
});

test('an answer is shown where its user is busy elsewhere, and waits', async () => {
  mayInsert = false;
  await controller.load({ ...DATA, invokingImediately: true });
  expect(controller.state()).toMatchObject({ phase: 'answered', answer: { text: 'the fox' } });
  expect(pasted()).toEqual([]);
});

test.each([
  ['an answer that stops before the end', { ...DATA }, { content: 'the', truncated: true }],
  ['an answer to the beginning alone', { ...DATA, selectedText: 'x'.repeat(60_000) }, { content: 'y' }],
])('%s does not replace the whole text by itself', async (_, data, answer) => {
  run = () => answer;
  await controller.load({ ...data, invokingImediately: true });
  expect(controller.state()).toMatchObject({ phase: 'answered', isPartial: true });
  expect(pasted()).toEqual([]);
});

test('without a text, a command or credits nothing is sent', async () => {
  await controller.load({ ...DATA, selectedText: ' ', selectedHtml: '' });
  controller.next();
  await controller.run();
  expect(controller.state().phase).toBe('noSelection');
  await controller.load({ ...DATA, fromAIEnhance: true });
  await controller.run();
  aiCredits = 0;
  await controller.load({ ...DATA, invokingImediately: true });
  expect(controller.state().phase).toBe('ready');
  expect(runs()).toEqual([]);
});

test('a failure can be tried again, and another selection ends the run before', async () => {
  run = () => ({ content: ' ' });
  await controller.load(DATA);
  await controller.run();
  expect(controller.state().phase).toBe('failed');
  let answer = (_: object) => {};
  run = () => new Promise((resolve) => (answer = resolve));
  controller.next();
  await vi.waitFor(() => expect(runs()).toHaveLength(2));
  await controller.load({ ...DATA, selectedText: 'another', selectedHtml: '' });
  answer({ content: 'late' });
  await new Promise((resolve) => setTimeout(resolve));
  expect(controller.state()).toMatchObject({ phase: 'ready', answer: null, selection: { text: 'another' } });
});
