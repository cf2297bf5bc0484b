/** The files that take longest start first: one that starts last is waited for by all others. */
import { basename } from 'node:path';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** As measured on a quiet machine, down to 40 s. A fresh clone knows only how large its files are. */
const LONGEST = [
  'survivalOfDatabase',
  'withoutServerAside',
  'survival',
  'hotkeyRaces',
  'settingsGeneral',
  'withoutServerByHotkey',
  'dark',
  'light',
  'withoutServerTyped',
  'activationTyping',
  'hanging',
  'hotkeyWindows',
  'withoutServer',
  'console',
  'start',
  'hotkey',
  'reports',
  'longTyping',
  'switches',
  'activationTriggers',
  'ai',
  'suggest',
  'tutorialScreens',
  'shared',
  'support',
  'typing',
  'selfTest',
  'account',
  'off',
  'activationHotkeys',
];

const placeOf = ({ moduleId }: TestSpecification): number => {
  const place = LONGEST.indexOf(basename(moduleId).split('.')[0]!);
  return place < 0 ? LONGEST.length : place;
};

export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    return sorted.sort((a, b) => placeOf(a) - placeOf(b));
  }
}
