import { getForegroundLinuxClass } from '#main/ports/x11/x11Windows.ts';

/** An arrow key starts at the caret there, not at the end of what is selected. */
export const arrowsIgnoreSelection = (): boolean =>
  process.platform === 'linux' && getForegroundLinuxClass() === 'libreoffice-writer';
