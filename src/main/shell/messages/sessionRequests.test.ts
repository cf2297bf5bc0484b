import { beforeEach, describe, expect, it, vi } from 'vitest';

vi.mock('electron', () => ({ app: {}, Menu: {}, Tray: class {}, dialog: {}, BrowserWindow: {} }));

import { expansionSwitches } from '#main/expansionSwitches.ts';
import { connectPages } from '#main/pages.ts';
import { heldProfile, isSignedIn } from '#main/shell/heldProfile.ts';
import { getMenuLocaleHint, resolveMenuLocale } from '#main/translate.ts';
import type { SessionProfile } from '#shared/records.ts';
import { relaySends } from './relaySends.ts';
import { sessionRequests, sessionSends } from './sessionRequests.ts';

let heard: [string, string, unknown][];
const start = { ...expansionSwitches };
const requests = sessionRequests(() => {});
const say = (profile?: SessionProfile, window: 'MainWindow' | 'AICommandWindow' = 'MainWindow') =>
  requests.syncSessionProfile(profile, { window });

beforeEach(() => {
  connectPages(() => {});
  say({});
  Object.assign(expansionSwitches, start);
  heard = [];
  connectPages((to, name, payload) => heard.push([to, name, payload]));
});

const names = () => heard.map(([, name]) => name);

describe('syncSessionProfile', () => {
  it('signs in and out by what the dashboard hands over', () => {
    say({ id: 1 });
    expect(isSignedIn()).toBe(true);
    expect(names()).toEqual(['SpeechSignInNotice']);
    say({ id: 1, fullName: 'Ada' });
    say({});
    expect(isSignedIn()).toBe(false);
    expect(names()).toEqual(['SpeechSignInNotice']);
  });

  it('only answers any other window', () => {
    say({ id: 1 });
    expect(say({ id: 2 }, 'AICommandWindow')).toEqual({ id: 1 });
    expect(say(undefined, 'AICommandWindow')).toEqual({ id: 1 });
    expect(heldProfile()).toEqual({ id: 1 });
  });

  it('spreads the balances that it knows', () => {
    say({ id: 1, credits: { aiCredits: '12' as never } });
    expect(heard.at(-1)).toEqual([
      'all',
      'CreditsState',
      { userAiCredits: 12, companyAiCredits: null, aiSpeechCredits: null, companyAiSpeechCredits: null },
    ]);
  });

  it('does not bring old balances back with the next saved setting', () => {
    const credits = { aiCredits: 100, aiSpeechCredits: 50 };
    say({ id: 1, credits });
    relaySends.relayCreditsState({ userAiCredits: 92 });
    heard = [];
    say({ id: 1, credits, fullName: 'Ada' });
    expect(heard).toEqual([]);
    expect(heldProfile()).toEqual({
      id: 1,
      fullName: 'Ada',
      credits: { aiCredits: 92, aiSpeechCredits: 50 },
    });
    say({ id: 1, credits: { ...credits, aiCredits: 80 } });
    say({ id: 2, credits: { ...credits, aiCredits: 80 } });
    expect(names()).toEqual(['CreditsState', 'CreditsState']);
  });

  it('sets the switches by real booleans only', () => {
    say({
      id: 1,
      appSettings: { whisperEnabled: false },
      triggersState: {
        resourceTrigger: 'false' as never,
        previewResourceTrigger: false,
        aiEnhanceTrigger: null as never,
      },
    });
    expect(expansionSwitches).toMatchObject({
      resourceHotkeyEnabled: true,
      previewHotkeyEnabled: false,
      aiEnhanceHotkeyEnabled: true,
      dictationEnabled: false,
    });
  });
});

describe('relayCreditsState', () => {
  it('joins new balances to the held ones, and signs nobody in', () => {
    relaySends.relayCreditsState({ aiSpeechCredits: 12 });
    expect(isSignedIn()).toBe(false);
    say({ id: 1, credits: { aiCredits: 3 } });
    relaySends.relayCreditsState({ aiSpeechCredits: 12 });
    expect(heldProfile()?.credits).toEqual({ aiCredits: 3, aiSpeechCredits: 12 });
    expect(heard.at(-1)?.[2]).toMatchObject({ userAiCredits: null, aiSpeechCredits: 12 });
  });
});

describe('broadcastLocaleChange', () => {
  it('reaches every window but the popup', () => {
    sessionSends.broadcastLocaleChange('ro');
    const receivers = heard.map(([to]) => to);
    expect(receivers).toHaveLength(7);
    expect(receivers).not.toContain('SuggestOverlayWindow');
  });

  it('counts before the account has been saved with it, and signs nobody in', () => {
    sessionSends.broadcastLocaleChange('it');
    expect(isSignedIn()).toBe(false);
    say({ id: 1, language: 'fr' });
    expect(getMenuLocaleHint()).toBe('fr');
    sessionSends.broadcastLocaleChange('it');
    // As each menu does that is built.
    expect(resolveMenuLocale(heldProfile())).toBe('it');
  });
});
