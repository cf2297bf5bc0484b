const FIELDS = 'textarea, input, [contenteditable=""], [contenteditable=true]';
/** Buttons and the like, which are inputs as well. */
const NO_FIELDS = '[type=button], [type=submit], [type=checkbox], [type=radio], [type=file], [type=range]';

/** The browser's menu is its own one for web sites: "Reload" would throw away what is being written. */
export const keepMenuToFields = (): void => {
  addEventListener('contextmenu', (event) => {
    const [target] = event.composedPath();
    // Links and pictures in a text have the same menu as elsewhere.
    const isField =
      target instanceof Element && target.closest(FIELDS) && !target.closest(`${NO_FIELDS}, a, img`);
    if (!isField) event.preventDefault();
  });
};
