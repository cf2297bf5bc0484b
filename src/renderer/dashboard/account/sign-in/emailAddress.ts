/** Is it an address at all, and did the user perhaps mean another one? */

/** What browsers take for an address; blanks around it are cut off by the service. */
const ADDRESS =
  /^[\p{L}\p{N}.!#$%&'*+/=?^_`{|}~-]+@[\p{L}\p{N}]([\p{L}\p{N}-]*[\p{L}\p{N}])?(\.[\p{L}\p{N}]([\p{L}\p{N}-]*[\p{L}\p{N}])?)*$/u;

export const isEmailAddress = (text: string): boolean => ADDRESS.test(text.trim());

const COMMON_DOMAINS = [
  'gmail.com',
  'googlemail.com',
  'yahoo.com',
  'hotmail.com',
  'outlook.com',
  'icloud.com',
  'protonmail.com',
];
/** Close to one of the above, and real. */
const OTHER_DOMAINS = ['mail.com', 'email.com', 'ymail.com', 'gmx.com'];
const MAX_DIFFERENCE = 2;

/** Letters to add, drop or change until one text is the other. */
const difference = (from: string, to: string): number => {
  let row = Array.from({ length: to.length + 1 }, (_, index) => index);
  for (let i = 1; i <= from.length; i += 1) {
    const next = [i];
    for (let j = 1; j <= to.length; j += 1) {
      const change = row[j - 1]! + (from[i - 1] === to[j - 1] ? 0 : 1);
      next.push(Math.min(change, row[j]! + 1, next[j - 1]! + 1));
    }
    row = next;
  }
  return row[to.length]!;
};

export const suggestEmailFix = (address: string): string | null => {
  const [name, domain, ...rest] = address.trim().split('@');
  if (!name || !domain || rest.length > 0) return null;
  const typed = domain.toLowerCase();
  if (COMMON_DOMAINS.includes(typed) || OTHER_DOMAINS.includes(typed)) return null;
  const [nearest] = COMMON_DOMAINS.map((common) => ({ common, by: difference(typed, common) })).sort(
    (a, b) => a.by - b.by,
  );
  return nearest && nearest.by <= MAX_DIFFERENCE ? `${name}@${nearest.common}` : null;
};
