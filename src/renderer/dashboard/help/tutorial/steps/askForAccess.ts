/** Where the lessons lead whoever's system keeps the keyboard from the program. */
import { openInputSetup } from '#renderer/dashboard/expansion/permissions/openInputSetup.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';

export const openMacA11ySettings = (): void => {
  track('accessibility_gate_open_settings_clicked');
  void ask('openAccessibilityMenu');
};

export const openWaylandInputSetup = (): AppThunk<void> => (dispatch) => {
  track('tutorial_wayland_grant_clicked');
  void dispatch(openInputSetup());
};
