// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { Provider } from 'react-redux';
import { beforeEach, expect, test } from 'vitest';
import { translationTables } from '#shared/translationTables.ts';
import { configureStore } from '../dashboard/data/stores.ts';
import { setAppStore } from './appStore.ts';
import { installFakeBridge } from './testing/fakeBridge.ts';
import { I18nProvider, tDirect, useLocale, useTranslate } from './translation.tsx';

const french = { header: { sessionExpiredPleaseLogin: 'Session expirée.' } };
beforeEach(() => void translationTables.set('fr', french));

let drawn = 0;
let drawAgain = () => {};
const Screen = () => {
  drawn += 1;
  const [, draw] = useState(0);
  drawAgain = () => draw((times) => times + 1);
  const t = useTranslate();
  return <p>{`${useLocale().locale}: ${t('header.sessionExpiredPleaseLogin')}`}</p>;
};

test('a screen follows the language that another window has chosen, as long as it is there', async () => {
  const bridge = installFakeBridge();
  const store = configureStore();
  const page = render(
    <Provider store={store}>
      <I18nProvider>
        <Screen />
      </I18nProvider>
    </Provider>,
  );
  expect(screen.getByText('en: Session expired, please log in again.')).toBeTruthy();
  // They come with the language, and not a moment before.
  const popupTexts = () => Object.keys(JSON.parse(localStorage.getItem('zqOverlayStrings') ?? '{}'));
  expect(popupTexts()).toEqual([]);
  await expect.poll(popupTexts).toHaveLength(13);

  await act(async () => bridge.emit('broadcastLocaleChange', 'fr'));
  expect(screen.getByText(/^fr: /)).toBeTruthy();
  expect(document.documentElement.lang).toBe('fr');
  await act(async () => bridge.emit('broadcastLocaleChange', ''));
  expect(store.getState().settings.activeLocale).toBe('fr');

  page.unmount();
  bridge.emit('broadcastLocaleChange', 'de');
  expect(store.getState().settings.activeLocale).toBe('fr');
});

test('a new language shows once its texts are there, and no English before', async () => {
  let answer = (_texts: object) => {};
  const texts = new Promise<object>((resolve) => {
    answer = resolve;
  });
  const bridge = installFakeBridge({ readLanguageTexts: () => texts as never });
  const store = configureStore();
  store.dispatch({ type: 'SET_LOCALE', payload: 'fr' });
  render(
    <Provider store={store}>
      <I18nProvider>
        <Screen />
      </I18nProvider>
    </Provider>,
  );
  await act(async () => {});
  const before = drawn;
  await act(async () => bridge.emit('broadcastLocaleChange', 'de'));
  expect(screen.getByText('fr: Session expirée.')).toBeTruthy();
  await act(async () => {
    answer({ header: { sessionExpiredPleaseLogin: 'Abgemeldet.' } });
    while (!translationTables.has('de')) await Promise.resolve();
    // What else happens meanwhile goes first.
    flushSync(drawAgain);
    expect(screen.getByText('fr: Session expirée.')).toBeTruthy();
  });
  expect(screen.getByText('de: Abgemeldet.')).toBeTruthy();
  expect([...translationTables.keys()]).toEqual(['en', 'de']);
  expect(drawn - before).toBe(2);
});

test('a notice speaks as its window does, also before a language is stored', () => {
  const store = configureStore();
  setAppStore(store);
  store.dispatch({ type: 'SET_LOCALE', payload: 'fr' });
  localStorage.removeItem('locale');
  expect(tDirect('header.sessionExpiredPleaseLogin')).toBe('Session expirée.');
});

test('without a provider and without a bridge there is English', () => {
  installFakeBridge().remove();
  render(<Screen />);
  expect(screen.getByText(/^en: Session expired/)).toBeTruthy();
});
