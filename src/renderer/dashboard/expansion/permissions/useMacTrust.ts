/** Follows macOS's Accessibility permission while a dialog about it is open. */
import { useEffect, useRef, useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask, listen, request, windowBridge } from '#renderer/foundation/bridge.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { setA11yModalMounted } from './macA11yFlags.ts';

const READ_MS = 1000;

export const useMacTrust = () => {
  const dispatch = useAppDispatch();
  const onMac = windowBridge()?.platform === 'darwin';
  const [granted, setGranted] = useState(false);
  const [restartRequired, setRestartRequired] = useState(false);
  const last = useRef<boolean | null>(null);
  /** Readings may come out of order: an older one never counts after a newer one. */
  const issued = useRef(0);
  const applied = useRef(0);

  const apply = (now: boolean) => {
    if (last.current === false && now) {
      track('accessibility_granted_after_prompt');
      dispatch(setSnackbarMessage(null));
    }
    if (last.current === true && !now) {
      track('accessibility_denied', { source: 'revoked_while_modal_open' });
    }
    last.current = now;
    setGranted(now);
  };
  const voidReadings = () => {
    issued.current += 1;
    applied.current = issued.current;
  };

  /** Null: there is nothing that counts. */
  const read = async (): Promise<boolean | null> => {
    if (!onMac) return true;
    issued.current += 1;
    const mine = issued.current;
    let answer: unknown;
    try {
      answer = await request('queryAccessibilityTrust');
    } catch (error) {
      console.warn('[AccessibilityModal] the permission could not be read:', error);
      return null;
    }
    if (typeof answer !== 'boolean' || mine < applied.current) return null;
    applied.current = mine;
    apply(answer);
    return answer;
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as long as the dialog is there
  useEffect(() => {
    if (!onMac) return undefined;
    setA11yModalMounted(true);
    void read();
    const timer = setInterval(() => void read(), READ_MS);
    void ask('queryMacHookStatus').then((status) => {
      if (status?.restartRequired === true) setRestartRequired(true);
    });
    const ends = [
      listen('macAccessibilityChanged', (now) => {
        if (typeof now !== 'boolean') return;
        voidReadings();
        apply(now);
      }),
      listen('MacHookRestartNotice', () => setRestartRequired(true)),
    ];
    return () => {
      clearInterval(timer);
      voidReadings();
      for (const end of ends) end();
      setA11yModalMounted(false);
    };
  }, []);

  return { granted, restartRequired, read };
};
