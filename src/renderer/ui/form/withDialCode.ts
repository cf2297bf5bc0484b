interface Country {
  iso2: string;
  dialCode: string;
}

/** There the first zero belongs to the number. */
const KEEP_ZERO = ['it', 'sm', 'va'];

const digitsOf = (text: string) => text.replace(/\D/g, '');

/**
 * The international form of a number that was begun without one, as people write it at home: it belongs to the country
 * that stands before it. Null when nothing is missing, or only the "+" was deleted.
 */
export const withDialCode = (text: string, before: string, { iso2, dialCode }: Country): string | null => {
  const digits = digitsOf(text);
  if (!digits || text.trim().startsWith('+') || digits === digitsOf(before)) return null;
  if (digits.startsWith('00')) return `+${digits.slice(2)}`;
  const trunk = dialCode.startsWith('1') ? '1' : '0';
  const isDialled = digits.startsWith(trunk) && !KEEP_ZERO.includes(iso2);
  return `+${dialCode}${isDialled ? digits.slice(1) : digits}`;
};
