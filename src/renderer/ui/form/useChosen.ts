import { useState } from 'react';
import { isSame } from '#shared/changesBetween.ts';

/**
 * For settings that are saved with each choice: what the account holds, under what was chosen here. That shows at once,
 * also when it could not be saved, until the account holds something else than it did before the choice.
 */
export const useChosen = <Settings extends object>(
  stored: Settings,
): [shown: Settings, choose: (change: Partial<Settings>) => void] => {
  const [choices, setChoices] = useState<{ name: keyof Settings; value: unknown; over: unknown }[]>([]);
  const standing = choices.filter(({ name, over }) => isSame(stored[name], over));
  // Not only left out: the account may come back to the value of before.
  if (standing.length < choices.length) setChoices(standing);
  const choose = (change: Partial<Settings>) =>
    setChoices((before) => [
      ...before.filter(({ name }) => !(name in change)),
      ...(Object.keys(change) as (keyof Settings)[]).map((name) => ({
        name,
        value: change[name],
        over: stored[name],
      })),
    ]);
  return [{ ...stored, ...Object.fromEntries(standing.map(({ name, value }) => [name, value])) }, choose];
};
