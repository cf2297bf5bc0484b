import { expect, test } from 'vitest';
import { autostartEntry, repairedEntry } from './autostartEntry.ts';

const PLACE = '/opt/My Apps/tandrivel';
const entry = (exec: string, name = 'Tandrivel Raradi', end = '\n') =>
  ['[Desktop Entry]', `Name=${name}`, `Exec=${exec}`, 'X=1', ''].join(end);

test('words reach the program as they are', () => {
  expect(autostartEntry(['/a b/no$de', 'C:\\"x"', '100%']).split('\n')[3]).toBe(
    String.raw`Exec="/a b/no\\$de" "C:\\\\\\"x\\"" "100%%" --hidden`,
  );
});

test.each([
  ['/tmp/.mount_Tandri1/tandrivel --hidden', `"${PLACE}" --hidden`],
  [`${PLACE} --hidden`, `"${PLACE}" --hidden`],
  [`"${PLACE}" --hidden`, null],
  ['/home/me/start-it --hidden', null],
  ['/tmp/.mount_a b/tandrivel --hidden', null],
])('an entry that starts %s', (exec, repaired) => {
  const expected = repaired && entry(repaired);
  expect(repairedEntry(entry(exec), PLACE)).toBe(expected);
  const windowsLines = repaired && entry(repaired, undefined, '\r\n');
  expect(repairedEntry(entry(exec, undefined, '\r\n'), PLACE)).toBe(windowsLines);
  expect(repairedEntry(entry(exec, 'Something else'), PLACE)).toBeNull();
});
