import { expect, it } from 'vitest';
import { matcherRig } from '#main/matcher/matcherRig.fake.ts';
import { fakeNativeHelper } from './nativeHelper.fake.ts';
import { followWindowsHelper } from './windowsHelper.ts';

it('compares the hook with the helper only while that hears the keys', () => {
  const rig = matcherRig({});
  const helper = fakeNativeHelper();
  followWindowsHelper(helper, rig.matcher);
  const compares = () => rig.matcher.getDiagnostics().osCrossCheckEnabled;
  for (const end of ['gone', 'raw-input-register-failed'] as const) {
    helper.says('ready');
    expect(compares()).toBe(true);
    helper.says(end);
    expect(compares()).toBe(false);
  }
  rig.close();
});
