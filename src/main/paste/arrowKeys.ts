/** What arrow keys do elsewhere than in most applications, where only the name of the one in front tells. */
import { getForegroundLinuxClass } from '#main/ports/x11/x11Windows.ts';

const isInFront = (...windowClasses: string[]) =>
  process.platform === 'linux' && windowClasses.includes(getForegroundLinuxClass()?.toLowerCase() ?? '');

/** They start at the caret, not at the end of what is selected. */
export const arrowsIgnoreSelection = (): boolean => isInFront('libreoffice-writer', 'texstudio');

/** They end what is being typed, and lead to another cell. */
export const arrowsLeaveCell = (): boolean => isInFront('libreoffice-calc', 'gnumeric');
