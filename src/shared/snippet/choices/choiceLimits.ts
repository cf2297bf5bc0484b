/** How large the choice lists of a snippet may be. */
export const CHOICE_LIMITS = Object.freeze({
  /** Lists in a snippet. */
  maxChoices: 20,
  /** Options in a list. */
  maxOptions: 30,
  /** Characters of an option's label. */
  labelMax: 80,
  /** Units of an option's HTML, and of the text in it. */
  htmlMax: 20_000,
  textMax: 10_000,
  /** Units of all lists together, as they are stored. */
  jsonMax: 262_144,
  /** Characters of a list's name. */
  nameMax: 64,
});
