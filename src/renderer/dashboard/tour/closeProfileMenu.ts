import { isProfileMenuOpen } from './appTourSteps.ts';

/** The tour may have opened it. */
export const closeProfileMenu = (): void => {
  if (!isProfileMenuOpen()) return;
  const leave = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true });
  document.querySelector('[role="menu"]')?.dispatchEvent(leave);
};
