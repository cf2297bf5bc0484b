import { describe, expect, it } from 'vitest';
import { closeAction } from './closeRule.ts';

const close = {
  isQuitting: false,
  platform: 'linux',
  address: 'file:///pages/index.html#/',
  signedIn: true,
  closeButtonQuits: false,
  closeNoticeHidden: true,
};
const signIn = 'file:///pages/index.html#/auth/login';

describe('closeAction', () => {
  it.each([
    ['the first time', { closeNoticeHidden: false }, 'ask'],
    ['with the choice to keep running', {}, 'hide-to-tray'],
    ['with the choice to quit', { closeButtonQuits: true }, 'quit'],
    ['on macOS, whatever was chosen', { platform: 'darwin', closeButtonQuits: true }, 'hide'],
    ['on the sign-in screen', { address: signIn, signedIn: false, closeNoticeHidden: false }, 'quit'],
    ['on the sign-in screen with an account held', { address: signIn }, 'hide-to-tray'],
    ['while quitting', { isQuitting: true, platform: 'darwin' }, 'close'],
  ])('%s', (_when, change, action) => {
    expect(closeAction({ ...close, ...change })).toBe(action);
  });
});
