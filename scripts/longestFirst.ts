/** The files that take longest start first: one that starts last is waited for by all others. */
import { basename } from 'node:path';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** The longest of each kind first, as measured. A fresh clone knows only how large its files are. */
const LONGEST = [
  'hotkeyRaces',
  'hanging',
  'longTyping',
  'survivalOfDatabase',
  'start',
  'survival',
  'settingsGeneral',
  'screensDark',
  'screensLight',
  'shared',
  'withoutServerAside',
  'withoutServerByHotkey',
  'withoutServerTyped',
  'console',
  'hotkey',
  'ai',
  'credits',
  'reports',
  'support',
  'withoutServer',
  'activationTriggers',
  'activationTyping',
  'switches',
  'suggest',
  'tutorial',
  'snippets',
  'account',
  'dictation',
  'guide',
  'helperLife',
  'displays',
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
