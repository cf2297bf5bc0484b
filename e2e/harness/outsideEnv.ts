import type { WrittenSettings } from '#service/outside/outsideSettings.ts';

/** The settings of what lies outside, as the environment of the program. */
export const outsideEnv = (...written: WrittenSettings[]): Record<string, string> =>
  Object.fromEntries(
    written
      .flatMap((settings) => Object.entries(settings))
      .flatMap(([part, fields]) =>
        Object.entries(fields).map(([name, value]) => [
          `ZQ_${part}_${name.replaceAll(/[A-Z]/g, '_$&')}`.toUpperCase(),
          String(value),
        ]),
      ),
  );
