import { afterEach, expect, test } from 'vitest';
import { connectPages } from '#main/pages.ts';
import type { ExecuteResourcePayload } from '#shared/records.ts';
import { capturedWords } from './capturedWords.ts';
import type { PasteRequest, PasteResult } from './pasteDoor.ts';
import { resolvedPasteSends } from './resolvedPaste.ts';

const RESOURCE = { id: 5, key: 'sig', value: 'Regards', type: 'text' };
const WORD = {
  trigger: 'sig',
  prefix: '',
  length: 3,
  blanksAfter: '',
  target: { x11: 1 },
  typedOn: () => '',
};

let disconnect = () => {};
afterEach(() => disconnect());

const paste = async (
  payload: Partial<ExecuteResourcePayload>,
  result: PasteResult = { pasted: true },
  words = capturedWords(),
  times = 1,
) => {
  const heard: { name: string; payload: unknown }[] = [];
  disconnect = connectPages((_to, name, payload) => void heard.push({ name, payload }));
  const requests: PasteRequest[] = [];
  const hidden: string[] = [];
  const demo: boolean[] = [];
  const notifications: string[] = [];
  const sends = resolvedPasteSends({
    program: {
      cache: { touchUsageForExecution() {} },
      windows: { live: () => undefined, hide: (kind: string) => hidden.push(kind), refreshAfterPaste() {} },
      ourWindowHasRealFocus: () => false,
      report() {},
      reportError() {},
    } as never,
    output: { readUserClipboardText: async () => 'now', flushPendingClipboardRestore: async () => {} },
    demo: { attempt: () => 2, windowPasted: (pasted) => demo.push(pasted) },
    door: {
      capturePasteTarget() {},
      expectPaste() {},
      expectAnswer() {},
      async paste(request) {
        requests.push(request);
        await request.hideWindow?.();
        return result;
      },
    },
    words,
    showNotification: (title) => notifications.push(title),
  });
  for (let time = 0; time < times; time += 1)
    sends.pasteResolvedResource({
      resource: RESOURCE,
      resourceKeyIdentifier: 'sig',
      ...payload,
    } as ExecuteResourcePayload);
  await new Promise((resolve) => setTimeout(resolve));
  return {
    request: requests[0]!,
    requests,
    heard,
    hidden,
    demo,
    notifications,
    names: heard.map(({ name }) => name),
  };
};

test.each<[string, Partial<ExecuteResourcePayload>, string, string[], string | undefined]>([
  ['a hotkey', {}, 'window', [], undefined],
  ['a hotkey without a server', { offline: true }, 'window', [], 'hotkey_offline'],
  ['quick access', { quickAccess: true }, 'quick_access', ['QuickAccessWindow'], 'quick_access'],
  ['the preview', { previewWindowAccess: true }, 'preview', ['PreviewResourcesWindow'], 'preview'],
  ['the picker', { fromMultipleResourcesWindow: true }, 'picker', ['MultipleResourcesWindow'], undefined],
  [
    'a form that the picker opened',
    { fromReplacementsWindow: true, fromMultipleResourcesWindow: true },
    'replacement',
    ['ReplacementsWindow'],
    undefined,
  ],
])('%s pastes from its own window', async (_, payload, origin, windows, mode) => {
  const { request, hidden, heard, names } = await paste(payload);
  expect([request.origin, hidden]).toEqual([origin, windows]);
  expect(names).toContain('PasteCompletedNotice');
  const success = heard.find(({ name }) => name === 'ExpansionSuccessNotice')?.payload;
  expect(success).toEqual(mode ? { chars: 7, mode, demo: false } : undefined);
});

test('a snippet waits for the one before it, but a second Enter in its window doesn’t bring it twice', async () => {
  const { requests } = await paste({ quickAccess: true }, { pasted: true }, capturedWords(), 2);
  expect(requests.map(({ whenBusy }) => whenBusy)).toEqual(['wait', 'drop']);
});

test('the captured word gives way, once', async () => {
  const words = capturedWords();
  const captureSeq = words.add(WORD);
  const { request } = await paste({ captureSeq }, { pasted: true }, words);
  expect(request).toMatchObject({ replaces: WORD, target: WORD.target });
  expect((await paste({ captureSeq }, { pasted: true }, words)).request.replaces).toBeUndefined();
});

test('a paste that failed is no success, and who typed on reads why nothing came', async () => {
  const failed = await paste({ demo: true }, { pasted: false, reason: 'paste_error' });
  expect(failed.names).toEqual(['DemoFiredEvent']);
  expect(failed.heard[0]?.payload).toMatchObject({ pasted: false, reason: 'paste_error', attempt: 2 });
  expect((await paste({}, { pasted: false, reason: 'typed_on' })).names).toEqual(['TriggerAbortNotice']);
  expect((await paste({}, { pasted: false, reason: 'busy' })).names).toEqual(['InlineExpansionFailure']);
  const empty = await paste({ resource: { ...RESOURCE, value: '<p></p>' } as never });
  expect(empty.names).toEqual(['InlineExpansionFailure']);
});

test('what the user has filled in stays on the clipboard when it can’t be pasted, and they read so', async () => {
  const refused = { pasted: false, reason: 'typed_on' } as const;
  const form = await paste({ fromReplacementsWindow: true }, refused);
  expect([form.request.keepWhenRefused, form.notifications, form.names]).toEqual([
    true,
    [expect.any(String)],
    [],
  ]);
  const { request, notifications } = await paste({ fromMultipleResourcesWindow: true }, refused);
  expect([request.keepWhenRefused, notifications]).toEqual([false, []]);
});

test.each<[string, object, unknown]>([
  ['plain text keeps its signs', { value: 'a <b>\n\n\n[TAB]' }, [{ text: 'a <b>\n\n\n[TAB]', html: '' }]],
  ['code is code', { type: 'code', value: '<p>[TAB]</p>' }, [{ text: '<p>[TAB]</p>', html: '' }]],
  [
    'formatted text',
    { value: '<p>Hello</p>' },
    [{ text: 'Hello', html: '<html><body><!--StartFragment-->Hello<!--EndFragment--></body></html>' }],
  ],
  [
    'keys between texts',
    { value: '<p>Hi</p><div data-placeholder="tab-key-block">Tab</div><p>there</p>' },
    [{ text: 'Hi' }, { key: 'tab' }, { text: 'there' }],
  ],
  ['a last empty line', { value: '<p>Hi</p><p></p>' }, [{ text: 'Hi\n' }]],
  [
    'what was copied when the hotkey was pressed',
    { value: '<p><span data-placeholder="clipboard-contents">Clipboard</span></p>' },
    [{ text: 'before' }],
  ],
])('%s', async (_, resource, pieces) => {
  const { request } = await paste({
    resource: { ...RESOURCE, ...resource },
    oldClipboard: 'before',
  });
  expect(request.pieces).toMatchObject(pieces as object);
});
