/** On Windows the helper hears the keys in a way of its own, which shows whether the program's hook still does. */
import type { InlineMatcher } from '#main/matcher/createInlineMatcher.ts';
import type { NativeHelper } from './nativeHelper.ts';

export const followWindowsHelper = (
  helper: Pick<NativeHelper, 'on'>,
  matcher: Pick<InlineMatcher, 'setOsCrossCheckEnabled'>,
): void => {
  helper.on('ready', () => matcher.setOsCrossCheckEnabled(true));
  for (const deaf of ['raw-input-register-failed', 'gone'] as const) {
    helper.on(deaf, () => matcher.setOsCrossCheckEnabled(false));
  }
};
