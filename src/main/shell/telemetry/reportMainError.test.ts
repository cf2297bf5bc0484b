import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { connectPages } from '#main/pages.ts';
import type { MainErrorReport } from '#shared/records.ts';
import { reportMainError } from './reportMainError.ts';

let sent: [string, unknown][];
let disconnect: () => void;
beforeEach(() => {
  sent = [];
  disconnect = connectPages((_to, name, payload) => sent.push([name, payload]));
});
afterEach(() => disconnect());

describe('reportMainError', () => {
  it('hands the error to the main window as plain data', () => {
    const error = Object.assign(new Error('disk full'), { code: 'ENOSPC' });
    reportMainError({ from: 'uncaughtException', error, metadata: { tries: 2 } });
    expect(sent).toEqual([
      ['DebugLine', '[mainError] from=uncaughtException msg=disk full | meta={"tries":2}'],
      [
        'MainErrorReport',
        {
          from: 'uncaughtException',
          error: { name: 'Error', message: 'disk full', stack: error.stack, code: 'ENOSPC' },
          metadata: { tries: 2 },
        },
      ],
    ]);
  });

  it.each<[string, MainErrorReport, boolean]>([
    ['a source that only logs', { from: 'updater', error: 'x' }, false],
    ['a source inside the error', { err: { from: 'updater', message: 'x' } }, false],
    ['a family of sources', { from: 'macFocusDebug.step', error: 'x' }, false],
    ['a network rejection', { from: 'unhandledRejection', error: new Error('net::ERR_FAILED') }, false],
    ['the same text from elsewhere', { from: 'uncaughtException', error: 'ERR_NAME_NOT_RESOLVED' }, true],
    ['nothing at all', {}, true],
  ])('tells %s', (_what, report, reaches) => {
    reportMainError(report);
    expect(sent.some(([name]) => name === 'MainErrorReport')).toBe(reaches);
  });
});
