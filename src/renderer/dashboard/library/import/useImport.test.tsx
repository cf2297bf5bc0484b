// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { afterEach, expect, test } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { useImport } from './useImport.ts';

afterEach(cleanup);

test('a file that can’t be opened, such as a folder, says so', async () => {
  const file = new File(['x'], 'Snippets');
  const gone = () => Promise.reject(new DOMException('It can’t be read.', 'NotReadableError'));
  file.arrayBuffer = gone;
  file.slice = () => Object.assign(new Blob(), { text: gone });
  const { result } = renderHook(useImport, {
    wrapper: ({ children }: { children: ReactNode }) => (
      <Provider store={configureStore()}>{children}</Provider>
    ),
  });
  await act(() => result.current.choose(file));
  expect(result.current).toMatchObject({
    error: 'We could not read that file. Please try again.',
    busy: null,
    preview: null,
  });
});
