import { expect, test } from 'vitest';
import { DOUBTFUL_ECHO_LIFETIME_MS, ECHO_LIFETIME_MS, type HookKeyEvent, keyEchoes } from './keyEchoes.ts';

const [BACKSPACE, CONTROL, SHIFT, INSERT, V, X] = [14, 29, 42, 3666, 47, 45];

const down = (keycode: number): HookKeyEvent => ({ keycode, pressed: true });
const up = (keycode: number): HookKeyEvent => ({ keycode, pressed: false });

const watched = () => {
  let time = 0;
  const echoes = keyEchoes(() => time);
  return {
    echoes,
    wait(ms: number) {
      time += ms;
    },
    /** Which of these events of the hook are the user's. */
    users: (...events: HookKeyEvent[]) => events.filter((event) => !echoes.isOwn(event)),
  };
};

const pasteChord = [down(CONTROL), down(V), up(V), up(CONTROL)];

test('keys typed between the echoes are the user’s, also those that the program sends too', () => {
  const { echoes, users } = watched();
  echoes.expect([down(BACKSPACE), up(BACKSPACE), ...pasteChord]);
  expect(
    users(down(X), down(BACKSPACE), up(X), down(V), up(BACKSPACE), up(V), ...pasteChord, down(V), up(V)),
  ).toEqual([down(X), up(X), down(V), up(V), down(V), up(V)]);
});

test('a key that the user holds swallows the program’s press and release of it', () => {
  const { echoes, users } = watched();
  expect(users(down(SHIFT))).toEqual([down(SHIFT)]);
  echoes.expect([down(SHIFT), down(INSERT), up(INSERT), up(SHIFT)]);
  expect(users(down(INSERT), up(INSERT), up(SHIFT), down(X))).toEqual([up(SHIFT), down(X)]);
});

test('the user lets a key go just before the program presses it', () => {
  const { echoes, users } = watched();
  users(down(V));
  echoes.expect(pasteChord);
  expect(users(up(V), ...pasteChord)).toEqual([up(V)]);
});

test('echoes that never come do not claim the keys typed later', () => {
  const { echoes, users, wait } = watched();
  echoes.expect(pasteChord);
  wait(ECHO_LIFETIME_MS + 1);
  expect(users(...pasteChord)).toEqual(pasteChord);

  users(down(V));
  echoes.expect([down(V), up(V)]);
  users(up(V));
  wait(DOUBTFUL_ECHO_LIFETIME_MS + 1);
  expect(users(down(V))).toEqual([down(V)]);

  echoes.expect(pasteChord)();
  expect(users(down(CONTROL))).toEqual([down(CONTROL)]);
});
