// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { Provider } from 'react-redux';
import { afterEach, expect, test } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { ExampleTagPicker } from './ExampleTagPicker.tsx';

const Picker = () => {
  const [tags, setTags] = useState<string[]>([]);
  return <ExampleTagPicker variant="form" tags={tags} onChange={setTags} />;
};

afterEach(cleanup);

test('Enter takes the suggestion that the arrow keys have reached, else the typed word', async () => {
  installFakeServer(() => ({ body: { data: [{ name: 'css', usageCount: 3 }] } }));
  const user = userEvent.setup();
  render(
    <Provider store={configureStore()}>
      <Picker />
    </Provider>,
  );
  const chosen = () => screen.queryAllByLabelText(/^Tag \w+$/).map(({ textContent }) => textContent);
  await user.type(screen.getByRole('combobox'), 'CS{Enter}');
  expect(chosen()).toEqual(['cs']);
  await user.type(screen.getByRole('combobox'), 'cs');
  await screen.findByRole('option', { name: /css/ });
  await user.keyboard('{ArrowDown}{Enter}');
  expect(chosen()).toEqual(['cs', 'css']);
});
