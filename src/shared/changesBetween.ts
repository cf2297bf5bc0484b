export const isSame = (one: unknown, other: unknown): boolean =>
  one === other || JSON.stringify(one) === JSON.stringify(other);

/** What a record that is there already has to be told: the rest may have been changed elsewhere meanwhile. */
export const changesBetween = <After extends object>(before: object, after: After): Partial<After> =>
  Object.fromEntries(
    Object.entries(after).filter(
      ([name, value]) => !isSame(value, (before as Record<string, unknown>)[name]),
    ),
  ) as Partial<After>;
