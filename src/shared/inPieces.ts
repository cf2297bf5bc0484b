/** Large texts hold up whoever takes them in, so they travel in pieces: so many of them, or so many letters. */
export const inPieces = <Item>(
  items: readonly Item[],
  { most, letters, lengthOf }: { most: number; letters: number; lengthOf(item: Item): number },
): Item[][] => {
  const pieces: Item[][] = [];
  let room = 0;
  for (const item of items) {
    const last = pieces.at(-1);
    const length = lengthOf(item);
    if (last && last.length < most && length <= room) last.push(item);
    else {
      pieces.push([item]);
      room = letters;
    }
    room -= length;
  }
  return pieces;
};
