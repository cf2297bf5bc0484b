/** What the test of a page waits for may take its time: the machine may be busy with other tests. */
import { afterAll, vi } from 'vitest';

if (typeof document !== 'undefined') {
  const { configure } = await import('@testing-library/react');
  configure({ asyncUtilTimeout: 10_000 });
  // A page fetches some of its parts late, and without its browser they would fail.
  afterAll(() => vi.dynamicImportSettled());
}
