/** The native helper of an X11 session: tells the program of the chords that it asked for. */
import { createChords } from '../chords.ts';
import { fail, followCommands, send, sendReady } from '../mainProcess.ts';
import { openX11Keyboard } from './keyboard.ts';

const start = async () => {
  const keyboard = await openX11Keyboard(fail);
  const chords = createChords({ keyMap: keyboard.keyMap, send });
  // The latest first: a letter that is still down without its Ctrl would be typed.
  const releaseKeys = () => keyboard.release(chords.held().toReversed());
  followCommands({
    watch: chords.watch,
    unwatch: chords.unwatch,
    'unwatch-all': chords.unwatchAll,
    // The server tells of these releases like of the user's own, so that a held chord ends by itself.
    'release-keys-for-paste': releaseKeys,
    'force-release': releaseKeys,
  });
  keyboard.listen(chords.key);
  for (const code of await keyboard.heldKeys()) chords.noteHeld(code);
  sendReady();
};

start().catch(fail);
