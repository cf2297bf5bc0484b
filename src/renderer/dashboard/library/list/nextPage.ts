/** How many rows come at first: more than the tallest window shows. */
export const FIRST_ROWS = 50;
export const MOST_AT_ONCE = 1600;

/** Each load brings as much as all before it, so that the end of a long list is never many loads away. */
export const nextPage = (loaded: number, first = FIRST_ROWS): { page: number; pageSize: number } => {
  if (loaded === 0) return { page: 0, pageSize: first };
  const pageSize = Math.min(loaded, MOST_AT_ONCE);
  return { page: loaded / pageSize, pageSize };
};
