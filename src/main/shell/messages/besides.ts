/**
 * The fixed answers join the real ones. A name that stands in both does not compile: whoever brings the real
 * answer takes the fixed one off its list.
 */
export const besides = <Fixed extends object, Real extends object>(
  fixed: Fixed & { [Name in keyof Fixed & keyof Real]: never },
  real: Real,
): Omit<Fixed, keyof Real> & Real => ({ ...fixed, ...real });
