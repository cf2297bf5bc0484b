/** Which of the user's own triggers the screens propose for trying out an expansion. */
import { derivePrefixFromResource, isDemoRow, type TriggerRow, triggerLiteralOf } from './triggerRules.ts';

const DEFAULT_KEY = 'hello';
const DEFAULT_LITERAL = ';hello';

interface Candidate {
  literal: string;
  bareKey: string;
  prefix: string;
  emailChip: boolean;
}

/** A starter snippet that types the user's own address and nothing else. */
export const isEmailChipSnippet = ({ value }: TriggerRow): boolean =>
  typeof value === 'string' &&
  /^\s*<p>\s*<span\s(?:[^>]*\s)?data-placeholder="email"[^>]*>[^<]*<\/span>\s*<\/p>\s*$/i.test(value);

/** Typing a literal that begins with another one fires that other one first. */
const isReachable = ({ literal }: Candidate, literals: ReadonlySet<string>): boolean => {
  for (let end = 1; end < literal.length; end += 1) if (literals.has(literal.slice(0, end))) return false;
  return true;
};

const pickExample = (rows: readonly TriggerRow[]): Candidate | null => {
  const candidates = rows
    .filter((row) => typeof row.key === 'string' && row.key && !isDemoRow(row))
    .map((row) => ({
      literal: triggerLiteralOf(row),
      bareKey: row.key as string,
      prefix: derivePrefixFromResource(row),
      emailChip: isEmailChipSnippet(row),
    }));
  const literals = new Set(candidates.map(({ literal }) => literal));
  const notEmpty = (some: Candidate[], all: Candidate[]) => (some.length ? some : all);
  const reachable = notEmpty(
    candidates.filter((candidate) => isReachable(candidate, literals)),
    candidates,
  );
  const hello = reachable.find(({ bareKey }) => bareKey === DEFAULT_KEY);
  if (hello) return hello;
  const telling = notEmpty(
    reachable.filter(({ emailChip }) => !emailChip),
    reachable,
  );
  return telling.toSorted((one, other) => one.literal.length - other.literal.length)[0] ?? null;
};

export const pickReachableTriggerKey = (rows: readonly TriggerRow[]): string =>
  pickExample(rows)?.literal ?? DEFAULT_LITERAL;

export const pickReachableBareKey = (rows: readonly TriggerRow[]): string =>
  pickExample(rows)?.bareKey ?? DEFAULT_KEY;

/** Among the snippets that have a prefix; undefined without any. */
export const pickPrefixExample = (
  rows: readonly TriggerRow[],
): Pick<Candidate, 'prefix' | 'literal'> | undefined => {
  const choice = pickExample(rows.filter(derivePrefixFromResource));
  return choice ? { prefix: choice.prefix, literal: choice.literal } : undefined;
};
