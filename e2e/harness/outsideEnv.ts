import type { WrittenSettings } from '#service/outside/outsideSettings.ts';

/** The same settings for the program's environment. */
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
