import type { OwnTrigger } from '#main/matcher/starterPrefixes.ts';
import { triggerLiteral } from '#main/triggers/triggerPattern.ts';

/** The last unit, as both sides are compared. */
const endOf = (text: string) => text.toLowerCase().slice(-1);

/** Each key asks, so a large library is sorted once, by how its triggers end. */
export const createLiteralLookup = () => {
  let sorted: readonly OwnTrigger[] | undefined;
  const byEnd = new Map<string, string[]>();

  return (triggers: readonly OwnTrigger[], typed: string): readonly string[] => {
    if (triggers !== sorted) {
      sorted = triggers;
      byEnd.clear();
      for (const { key, prefix } of triggers) {
        if (!key) continue;
        const literal = triggerLiteral({ key, prefix });
        const same = byEnd.get(endOf(literal));
        if (same) same.push(literal);
        else byEnd.set(endOf(literal), [literal]);
      }
    }
    return byEnd.get(endOf(typed)) ?? [];
  };
};
