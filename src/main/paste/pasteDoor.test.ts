import { expect, test } from 'vitest';
import { createUserClipboard } from '#main/output/userClipboard.ts';
import { createWaylandInject } from '#main/output/waylandInject.ts';
import { fakeClipboard } from '#main/ports/clipboard.fake.ts';
import { unknownForegroundWindow } from '#main/ports/foregroundWindow.ts';
import { recordingKeySender } from '#main/ports/keySender.fake.ts';
import { createPasteDoor, type PasteDoorNeeds } from './pasteDoor.ts';

test('the application that gets the text decides how, also if it comes to the front late', async () => {
  const target = { x11: 7 };
  let inFront = 'our window';
  const deciding: string[] = [];
  const clipboard = fakeClipboard({ text: "the user's" });
  const door = createPasteDoor({
    platform: 'linux',
    isWayland: false,
    clipboard,
    keys: recordingKeySender(),
    isForegroundTerminal: () => false,
    windows: {
      ...unknownForegroundWindow,
      foregroundIsExactWindow: () => inFront === 'the application',
    },
    targets: { takePasteTarget: () => target, pasteTargetSlotFor: () => ({ target }) },
    focus: {
      handBackPasteFocus: async () => {},
      waitForegroundLeavesApp: async () => {},
      hasLeft: () => false,
      createPasteFocusVerifier: () => async () => {
        inFront = 'the application';
      },
    },
    output: {
      ...createUserClipboard(clipboard),
      waylandInject: createWaylandInject(),
      primaryMirror: { mirrorClipboardToPrimaryForForeground: async () => {} },
      strokes: {
        forApplication(steps: readonly object[]) {
          deciding.push(inFront);
          return steps;
        },
        losesQuickKeys: () => false,
        expectText() {},
        paste: async () => {},
        isTaken: async () => true,
        isClipboardWanted: () => false,
      },
    },
  } as unknown as PasteDoorNeeds);
  expect(await door.paste({ pieces: [{ text: 'answer' }], origin: 'ai_command' })).toEqual({ pasted: true });
  expect(deciding).toEqual(['the application']);
});
