import { expect, test, vi } from 'vitest';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { trackWithMatcherDiagnostics } from './trackWithMatcherDiagnostics.ts';

vi.mock('#renderer/foundation/telemetry/productTelemetry.ts', () => ({ track: vi.fn() }));

test('an event carries what the matcher says, and goes out without it too', async () => {
  const bridge = installFakeBridge({
    readMatcherDiagnostics: { totalKeydowns: 3 } as never,
    readExpansionReadiness: { layoutId: 'de', prefixSource: 'none', prefix: ';' } as never,
  });
  await trackWithMatcherDiagnostics('stuck', { step: 2, layoutId: 'mine' });
  bridge.answers.readMatcherDiagnostics = () => Promise.reject(new Error('gone'));
  bridge.answers.readExpansionReadiness = undefined as never;
  await trackWithMatcherDiagnostics('stuck', { step: 3 });
  expect(vi.mocked(track).mock.calls).toEqual([
    ['stuck', { step: 2, layoutId: 'de', prefixSource: 'none', matcher_totalKeydowns: 3 }],
    ['stuck', { step: 3 }],
  ]);
});
