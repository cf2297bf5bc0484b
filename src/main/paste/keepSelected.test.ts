import { expect, test } from 'vitest';
import { WindowChangedError } from '#main/output/strokeErrors.ts';
import { createUserClipboard } from '#main/output/userClipboard.ts';
import { createWaylandInject } from '#main/output/waylandInject.ts';
import { fakeClipboard } from '#main/ports/clipboard.fake.ts';
import { recordingKeySender } from '#main/ports/keySender.fake.ts';
import { createKeepSelected } from './keepSelected.ts';

/** What is selected by now, with the arrow that leads to its end; answers whether the caret stands behind it. */
const stepBehind = async (selectedNow: string, arrow: 'right' | null, mayBeGone = true) => {
  const clipboard = fakeClipboard({ text: "the user's" });
  const keys = recordingKeySender({
    onSend(strokes) {
      if (strokes.includes('+c') && selectedNow)
        clipboard.content = { ...clipboard.content, text: selectedNow };
    },
  });
  const keepSelected = createKeepSelected({
    platform: 'linux',
    clipboard,
    keys,
    wayland: createWaylandInject(),
  });
  const place = {
    loan: await createUserClipboard(clipboard).borrow(),
    whileThere: (press: () => void) => press(),
    isTypedOver: () => false,
  };
  const isBehind = await keepSelected({ selected: { text: 'marked' }, arrow, mayBeGone }, place);
  return [isBehind, keys.sent.filter((strokes) => !strokes.includes('+c'))];
};

test('a text comes behind what is selected, or where the user has gone since', async () => {
  expect(await stepBehind('marked', 'right', false)).toEqual([true, ['+right -right']]);
  expect(await stepBehind('another', 'right')).toEqual([true, ['+right -right']]);
  expect(await stepBehind('', 'right')).toEqual([true, []]);
});

test('where no arrow leads there it brings the selected text along, but never in place of another', async () => {
  expect(await stepBehind('marked', null)).toEqual([false, []]);
  await expect(stepBehind('another', null)).rejects.toThrow(WindowChangedError);
});
