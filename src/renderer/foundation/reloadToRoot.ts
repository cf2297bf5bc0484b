/** Loads the page anew at its first screen, so that a broken one is not opened again. */
export const reloadToRoot = (location: Location = window.location): void => {
  try {
    if (!['', '#', '#/'].includes(location.hash)) location.hash = '#/';
  } catch {
    // The reload is what counts.
  }
  location.reload();
};
