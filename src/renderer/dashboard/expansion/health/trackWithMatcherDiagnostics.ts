import { ask } from '#renderer/foundation/bridge.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';

/** For the moments in which somebody is stuck: the event goes out with what the matcher says of itself. */
export const trackWithMatcherDiagnostics = async (event: string, properties: object = {}): Promise<void> => {
  const matcher = (await ask('readMatcherDiagnostics')) ?? {};
  const { layoutId, prefixSource } = (await ask('readExpansionReadiness')) ?? {};
  track(event, {
    ...properties,
    ...Object.fromEntries(Object.entries(matcher).map(([name, value]) => [`matcher_${name}`, value])),
    ...(layoutId && { layoutId }),
    ...(prefixSource && { prefixSource }),
  });
};
