/** Keys with a meaning inside a text; all other chords belong to the program and its menu. */
const EDITING = 'acvxyz';

const FOR_THE_PAGE =
  /^(Arrow|Home|End|Page|Backspace|Delete|Insert|Enter|Tab| |Shift|Control|Alt|Meta|Escape)/;

/** As accelerators are written: "Ctrl+Shift+K". Answers undefined for keys that the page may have. */
export const menuChord = (event: KeyboardEvent): string | undefined => {
  const { key, ctrlKey, altKey, shiftKey, metaKey } = event;
  // Alt and Ctrl together stand for AltGr, which types characters.
  if (metaKey || (altKey && ctrlKey)) return undefined;
  const isFunctionKey = /^F\d+$/.test(key);
  const goesBack = altKey && /^(ArrowLeft|ArrowRight|Home)$/.test(key);
  if (!isFunctionKey && !goesBack) {
    if (!ctrlKey || FOR_THE_PAGE.test(key) || EDITING.includes(key.toLowerCase())) return undefined;
  }
  const modifiers = [ctrlKey && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift'].filter(Boolean);
  return [...modifiers, key.length === 1 ? key.toUpperCase() : key].join('+');
};

/** The browser has shortcuts for tabs, history and printing that make no sense in the program's windows. */
export const watchMenuKeys = (press: (chord: string) => void): void => {
  let altAlone = false;
  addEventListener('keydown', ({ key }) => {
    altAlone = key === 'Alt';
  });
  addEventListener('pointerdown', () => {
    altAlone = false;
  });
  addEventListener('keyup', ({ key }) => {
    if (key === 'Alt' && altAlone) press('Alt');
  });
  addEventListener('keydown', (event) => {
    const chord = menuChord(event);
    if (!chord) return;
    // What the page has used stays its own.
    if (!event.defaultPrevented) press(chord);
    event.preventDefault();
  });
};
