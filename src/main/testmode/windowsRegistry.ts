/** Which keyboard layouts Windows knows, as its registry tells. */
import { runHarnessCommand } from './runCommand.ts';

const LAYOUTS = 'HKLM\\SYSTEM\\CurrentControlSet\\Control\\Keyboard Layouts';
const SUBSTITUTES = 'HKCU\\Keyboard Layout\\Substitutes';
const TIMEOUT_MS = 20_000;

export const parseLayouts = (output: string): { klid: string; text: string }[] => {
  const layouts: { klid: string; text: string }[] = [];
  let klid: string | undefined;
  for (const line of output.split(/\r?\n/)) {
    klid = /Keyboard Layouts\\([0-9a-f]{8})\s*$/i.exec(line)?.[1] ?? klid;
    const text = /Layout Text\s+REG_SZ\s+(.+)$/.exec(line)?.[1];
    if (klid && text) {
      layouts.push({ klid, text: text.trim() });
      klid = undefined;
    }
  }
  return layouts;
};

export const parseSubstitutes = (output: string): Record<string, string> =>
  Object.fromEntries(
    output.split(/\r?\n/).flatMap((line) => {
      const [, from, to] = /^\s*([0-9a-f]{8})\s+REG_SZ\s+([0-9a-f]{8})\s*$/i.exec(line) ?? [];
      return from && to ? [[from.toLowerCase(), to.toLowerCase()]] : [];
    }),
  );

export const listWindowsLayouts = async () =>
  parseLayouts(
    (await runHarnessCommand('reg', ['query', LAYOUTS, '/s', '/v', 'Layout Text'], TIMEOUT_MS)).stdout,
  );

export const readSubstitutes = async () =>
  parseSubstitutes((await runHarnessCommand('reg', ['query', SUBSTITUTES])).stdout);
