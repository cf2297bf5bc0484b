/** Ordinary blanks and breaks alone are a snippet that nobody has written yet; a no-break space is one on purpose. */
export const holdsText = (value: string | null | undefined): value is string =>
  /[^ \t\r\n]/.test(value ?? '');
