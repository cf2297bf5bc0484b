/** The files that take longest start first: one that starts last is waited for by all others. */
import { basename } from 'node:path';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** As measured on a quiet machine, down to 40 s. A fresh clone knows only how large its files are. */
const LONGEST = [
  'survivalOfDatabase',
  'withoutServerAside',
  'survival',
  'withoutServer',
  'withoutServerTyped',
  'withoutServerByHotkey',
  'settingsGeneral',
  'console',
  'hotkey',
  'start',
  'activationTyping',
  'caretPlaces',
  'hanging',
  'hotkeyRaces',
  'switches',
  'activationHotkeys',
  'reports',
  'steps',
  'typing',
  'longTyping',
  'activationTriggers',
  'ai',
  'shared',
  'selfTest',
  'hotkeyWindows',
  'suggest',
  'light',
  'dark',
  'account',
  'support',
  'tutorialScreens',
  'off',
  'dictation',
  'snippets',
  'paste',
  'displays',
  'guide',
  'rightToLeft',
  'credits',
  'library',
  'editor',
  'sameAccount',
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
