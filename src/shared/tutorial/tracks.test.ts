import { expect, test } from 'vitest';
import {
  buildPathChoicePreviewUrl,
  buildTutorialVideoUrl,
  buildVideoOptions,
  getOrderedSteps,
  getStepAt,
  getStepById,
  getVideoKeyForStep,
  mainFlowLength,
  numberedStepLabels,
  pathChoiceCopyKey,
  stripOrdinal,
} from './tracks.ts';

test('typed triggers have no preview, and the further steps follow the main ones', () => {
  expect([getOrderedSteps('hotkey').length, getOrderedSteps('inline').length]).toEqual([16, 15]);
  expect(getStepById('hotkey', 'previewResources')?.appStepIndex).toBe(14);
  expect(getStepById('inline', 'previewResources')).toBeUndefined();
  expect(getStepAt('inline', 14)?.id).toBe('referFriend');
  expect(getOrderedSteps(undefined)).toBe(getOrderedSteps('hotkey'));
  expect(mainFlowLength(getOrderedSteps('inline'))).toBe(5);
});

test('a film has an address only where there is a store, a track and a film', () => {
  const root = 'https://films.example';
  expect(buildTutorialVideoUrl('inline', getVideoKeyForStep('activateResource', 'inline'), root)).toBe(
    'https://films.example/resource-tutorials/as-you-type-based/activate-snippet.mp4?v=2.3.0',
  );
  expect(buildPathChoicePreviewUrl('hotkey', root)).toContain('/trigger-based/path-choice-preview.mp4');
  expect(buildTutorialVideoUrl('other', 'activate-snippet', root)).toBeNull();
  expect(buildTutorialVideoUrl('inline', getVideoKeyForStep('welcome', 'inline'), root)).toBeNull();
  expect(buildTutorialVideoUrl('inline', 'activate-snippet', '')).toBeNull();
  expect(buildVideoOptions({ videoSrc: null })).toBeNull();
});

test.each([
  ['Step 6: DU Ruvavo', 'DU Ruvavo'],
  ['14：実際のアプリで', '実際のアプリで'],
  ['Step: Import your library', 'Import your library'],
  ['Étape\u00a0: Importer', 'Importer'],
  ['Step 2: Triggers: more', 'More'],
  ['Шаг 4: быстрый доступ', 'Быстрый доступ'],
  ['Multi-step snippets', 'Multi-step snippets'],
  ['How it works with 3 apps', 'How it works with 3 apps'],
])('%j is called %j', (label, name) => expect(stripOrdinal(label)).toBe(name));

test('labels are numbered by their place', () =>
  expect(numberedStepLabels(['Welcome', 'Step 1: Try your first expansion'])).toEqual([
    '1. Welcome',
    '2. Try your first expansion',
  ]));

test.each([
  ['hotkey', 'trigger-based'],
  ['trigger-based', 'trigger-based'],
  ['inline', 'as-you-type-based'],
  [undefined, 'as-you-type-based'],
])('the texts for %s are those of %s', (mode, group) =>
  expect(pathChoiceCopyKey(mode)).toBe(`tutorialModal.pathChoice.${group}`),
);
