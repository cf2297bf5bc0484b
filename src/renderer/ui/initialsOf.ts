/** Of the first and the last name; by code points, so that none is cut in two. */
export const initialsOf = (name: string): string => {
  const letters = name
    .trim()
    .split(/\s+/)
    .map(([first = '']) => first);
  return [letters[0], letters.length > 1 ? letters.at(-1) : ''].join('').toUpperCase();
};
