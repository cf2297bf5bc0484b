/** The first record of each identity, in its place; records without an identity all stay. */
export const eachOnce = <Item>(items: Item[], identityOf: (item: Item) => unknown): Item[] => {
  const seen = new Set<unknown>();
  return items.filter((item) => {
    const identity = identityOf(item);
    if (!identity) return true;
    if (seen.has(identity)) return false;
    seen.add(identity);
    return true;
  });
};
