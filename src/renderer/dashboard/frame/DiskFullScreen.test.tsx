// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, test } from 'vitest';
import { createWindowStore, sharedSlices } from '#renderer/foundation/store.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import DiskFullScreen from './DiskFullScreen.tsx';

afterEach(cleanup);

test('a full disk is told in the language of the account, whose session waits', async () => {
  installFakeBridge({
    syncSessionProfile: { id: 1, language: 'de' },
    readLanguageTexts: { app: { diskFull: 'Der Datenträger ist voll' } },
  });
  render(
    <Provider store={createWindowStore(sharedSlices)}>
      <DiskFullScreen />
    </Provider>,
  );
  await screen.findByText('Der Datenträger ist voll');
});
