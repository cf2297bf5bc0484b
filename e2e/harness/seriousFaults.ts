import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { AxeResults, NodeResult, RunOptions } from 'axe-core';
import type { Page } from 'playwright-core';

/** Colours that were given to us: their contrast can't be changed. */
const GIVEN_COLOURS = ['#30a9d6'];

const axeSource = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

const isGiven = ({ any }: NodeResult): boolean =>
  any.some(({ data }) => GIVEN_COLOURS.includes(data?.fgColor) || GIVEN_COLOURS.includes(data?.bgColor));

const look = async (page: Page): Promise<string[]> => {
  // A transition shows colours that are neither the old nor the new ones; what turns for ever is none.
  await page.waitForTimeout(400);
  await page.waitForFunction(() =>
    document
      .getAnimations()
      .every(
        ({ effect, playState }) => playState !== 'running' || effect?.getTiming().iterations === Infinity,
      ),
  );
  const { violations }: AxeResults = await page.evaluate(
    (options: RunOptions) =>
      (window as unknown as { axe: typeof import('axe-core') }).axe.run(document, options),
    { resultTypes: ['violations'] } satisfies RunOptions,
  );
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) =>
      nodes.filter((node) => id !== 'color-contrast' || !isGiven(node)).map(({ html }) => `${id}: ${html}`),
    );
};

/** What an automatic check finds serious, as "rule: element". */
export const seriousFaults = async (page: Page): Promise<string[]> => {
  await page.evaluate(axeSource);
  const found = await look(page);
  // A notice may have begun to fade meanwhile.
  return found.length > 0 ? look(page) : found;
};
