import type { KeyName } from '../ports/keys.ts';

/** Behind two of them no sheet knows how to go on. */
const NOWHERE: readonly KeyName[] = ['v', 'v'];

/**
 * The keys that take back so many characters which were typed right before the caret. `isCompleted`: where cells complete
 * what is typed, Backspace would first take away the rest that the application has added.
 */
export const takeBack = (characters: number, isCompleted: boolean): readonly (readonly KeyName[])[] => {
  const added = isCompleted && characters > 0 ? NOWHERE : [];
  const deleted = Array.from({ length: characters + added.length }, () => ['backspace'] as const);
  return [...added.map((key) => [key]), ...deleted];
};
