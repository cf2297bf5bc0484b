// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import type { HotkeyTrigger } from '#renderer/foundation/slices/generalReducer.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeRequest, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { SnippetHotkeyPicker } from './HotkeyPicker.tsx';
import {
  filterWaylandLeakyHotkeys,
  filterWin32AltGrHazards,
  hasStrongModifier,
  isBareAccel,
  isWindowsAltGrHazard,
} from './hotkeyHazards.ts';
import { keyboardOf } from './keyboardOf.ts';
import TriggersScreen from './TriggersScreen.tsx';
import { FIRST_SCENE, nextScene } from './typingDemoSteps.ts';

describe('a hotkey', () => {
  it.each([
    ['F1', true, false, false],
    ['Space', true, false, false],
    ['Alt+Space', false, false, false],
    ['Alt+Shift+K', false, false, false],
    ['Super+K', false, true, false],
    ['Ctrl+Alt+K', false, true, true],
    [' ctrl+alt+7 ', false, true, true],
    ['CommandOrControl+Alt+K', false, true, false],
    ['Ctrl+Alt+F1', false, true, false],
    ['', false, false, false],
  ])('%s: alone %s, kept from applications %s, AltGr %s', (accelerator, bare, strong, altGr) => {
    expect([
      isBareAccel(accelerator),
      hasStrongModifier(accelerator),
      isWindowsAltGrHazard(accelerator),
    ]).toEqual([bare, strong, altGr]);
  });

  it('that is chosen stays in the list, whatever is wrong with it', () => {
    const choices = ['F1', 'F2', 'Ctrl+K', 'Ctrl+Alt+A'].map((hotkey) => ({ hotkey }) as HotkeyTrigger);
    const names = (list?: HotkeyTrigger[]) => list?.map(({ hotkey }) => hotkey).join();
    expect(names(filterWaylandLeakyHotkeys(choices, 'F1', true))).toBe('F1,Ctrl+K,Ctrl+Alt+A');
    expect(filterWaylandLeakyHotkeys(choices, 'F1', false)).toBe(choices);
    installFakeBridge({}, { platform: 'win32' } as object);
    expect(names(filterWin32AltGrHazards(choices, 'F1'))).toBe('F1,F2,Ctrl+K');
    expect(filterWin32AltGrHazards(undefined, null)).toBeUndefined();
  });
});

it.each([
  ['a word and its end', 3, false, [180, 180, 180, 350, 1400]],
  ['a word, its end and the hotkey', 2, true, [180, 180, 350, 450, 1400]],
])('the film shows %s, then begins anew', (_what, length, withHotkey, times) => {
  let scene = FIRST_SCENE;
  const seen = times.map(() => {
    const next = nextScene(scene, length, withHotkey);
    scene = next.scene;
    return next.afterMs;
  });
  expect([seen, scene]).toEqual([times, FIRST_SCENE]);
});

it.each([
  [{ category: 'latin', cjkLanguage: null, canType: true, prefix: ';' }, false, false],
  [{ category: 'latin', cjkLanguage: null, canType: false, prefix: ';' }, true, false],
  [{ category: 'thai', cjkLanguage: null, canType: null, prefix: null }, true, false],
  [{ category: 'cjk', cjkLanguage: 'ja', canType: true, prefix: ';' }, false, false],
  [{ category: 'arabic', cjkLanguage: null, canType: true, prefix: ';' }, false, true],
])('%j: typing can not expand %s, right to left %s', (snapshot, inlineUnavailable, rightToLeft) => {
  expect(keyboardOf(snapshot)).toMatchObject({ inlineUnavailable, rightToLeft });
});

describe('the screen', () => {
  const account = {
    id: 7,
    hotkey: 'Alt+X',
    previewHotkey: 'Alt+Y',
    triggersState: { activationMode: 'inline', inlinePrefix: ';' },
  };
  let bridge: ReturnType<typeof installFakeBridge>;
  let server: ReturnType<typeof installFakeServer>;
  let status: number;
  let apply: ReturnType<typeof vi.spyOn>;

  beforeEach(() => {
    status = 200;
    localStorage.clear();
    const listCachedTriggerKeys = [
      { id: 1, key: 'slow', prefix: null },
      { id: 2, key: 'sig', prefix: ';' },
    ];
    bridge = installFakeBridge({ detectDisplayServer: 'x11', listCachedTriggerKeys }, {
      platform: 'linux',
    } as object);
    apply = vi.spyOn(resourceSyncService, 'applyActivationConfig').mockResolvedValue();
    const merged = ({ body }: FakeRequest) => ({
      ...account,
      ...(body as object),
      triggersState: { ...account.triggersState, ...(body as typeof account).triggersState },
    });
    server = installFakeServer((request) => {
      if (request.path === '/secured/triggers')
        return {
          body: { data: ['Alt+X', 'Alt+Y', 'Ctrl+K'].map((hotkey, id) => ({ id, name: hotkey, hotkey })) },
        };
      return { status, body: { data: request.method === 'GET' ? account : merged(request) } };
    });
  });
  afterEach(() => {
    cleanup();
    vi.restoreAllMocks();
  });

  const open = (Screen = TriggersScreen) => {
    const store = configureStore();
    store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: account } });
    render(
      <Provider store={store}>
        <Screen />
      </Provider>,
    );
    return () => String(store.getState().snackbarReducer.message);
  };
  const saved = () => server.requests.filter(({ method }) => method === 'PATCH').map(({ body }) => body);

  test('a switch saves its own field, then tells the main process what the server has merged', async () => {
    const message = open();
    fireEvent.click(screen.getByRole('switch', { name: 'Toggle AI Enhance' }));
    await waitFor(() => expect(message()).toBe('Trigger Disabled.'));
    expect(saved()).toEqual([{ triggersState: { aiEnhanceTrigger: false } }]);
    expect(bridge.payloadsOf('applyActiveTriggers')).toEqual([
      { ...account.triggersState, aiEnhanceTrigger: false },
    ]);
  });

  test('a save that is not confirmed pushes nothing', async () => {
    status = 204;
    const message = open();
    fireEvent.click(screen.getByRole('switch', { name: 'Toggle DU Ruvavo' }));
    await waitFor(() => expect(message()).toBe('Error updating DU Ruvavo trigger.'));
    expect(bridge.payloadsOf('setSpeechTriggerEnabled')).toEqual([]);
  });

  test('the mode changes once, and nothing else is sent', async () => {
    open();
    fireEvent.click(screen.getByRole('radio', { name: /^Inline/ }));
    fireEvent.click(screen.getByRole('radio', { name: /^Hotkey/ }));
    await waitFor(() => expect(apply).toHaveBeenCalled());
    expect(saved()).toEqual([{ triggersState: { activationMode: 'hotkey' } }]);
    expect(apply.mock.calls).toEqual([
      [7, { mode: 'hotkey', expansionStyle: 'instant', expandOnPunctuation: false }],
    ]);
  });

  test('what a change of the mode means stays after the word that it is saved', async () => {
    const message = open();
    fireEvent.click(screen.getByRole('radio', { name: /^Hotkey/ }));
    await waitFor(() => expect(message()).toContain('then press Alt+X'));
    fireEvent.click(screen.getByRole('radio', { name: /^Inline/ }));
    await waitFor(() => expect(message()).toMatch(/whenever you type them: slow$/));
  });

  test('a hotkey that another feature has can not be chosen; a free one is saved', async () => {
    const message = open(SnippetHotkeyPicker as typeof TriggersScreen);
    const other = await screen.findByRole('radio', { name: /Already used as Preview/ });
    expect(other).toHaveProperty('disabled', true);
    fireEvent.click(screen.getByRole('radio', { name: /Ctrl plus K/ }));
    fireEvent.click(screen.getByRole('button', { name: 'Save' }));
    await waitFor(() => expect(message()).toBe('Hotkey successfully updated.'));
    expect(saved()).toEqual([{ hotkey: 'Ctrl+K' }]);
  });
});
