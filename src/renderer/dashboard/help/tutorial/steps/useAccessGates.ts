/** Whether the system still keeps the keyboard from the program. */
import { useState } from 'react';
import { useInputAccess } from '#renderer/dashboard/expansion/permissions/useInputAccess.ts';
import { windowBridge } from '#renderer/foundation/bridge.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';

const STATUS_MS = 2000;

export const useAccessGates = () => {
  const platform = windowBridge()?.platform;
  const [waylandNeeded, setWaylandNeeded] = useState(false);
  const macGranted = useShared((state) => state.generalReducer.macAccessibilityGranted);
  useInputAccess(STATUS_MS, (status) => {
    if (status)
      setWaylandNeeded(platform === 'linux' && status.supported && status.needed === true && !status.ok);
  });
  return { waylandNeeded, macRefused: platform === 'darwin' && macGranted === false };
};
