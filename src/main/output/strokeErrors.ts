/** Why keys that were about to be pressed were not. */

export class WindowChangedError extends Error {
  override message = 'another window came to the front';
}

/** The keys would paste what lies on another clipboard. */
export class OwnDesktopError extends WindowChangedError {
  override message = 'the window holds a desktop of its own';
}

/** The caret no longer stands where the keys belong. */
export class TypedOnError extends WindowChangedError {
  override message = 'the user has typed on';
}
