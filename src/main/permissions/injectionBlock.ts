/** Why keys that the program pressed did not arrive, and what the user can do about it. */
import type { InjectionDiagnosis } from '#main/matcher/matcherDeps.ts';

interface Facts {
  platform?: string | undefined;
  selfElevated?: boolean | null;
  foregroundAboveUs?: boolean | null;
  secureInputActive?: boolean | null;
  accessibilityGranted?: boolean | null;
  uinputActive?: boolean | null;
  x11Available?: boolean | null;
}

type Finding = [cause: string, message: string, action?: string];

const onWindows = ({ selfElevated, foregroundAboveUs }: Facts): Finding => {
  if (selfElevated === false && foregroundAboveUs === true)
    return ['win-uipi', 'winUipi', 'restart-as-admin'];
  if (selfElevated === true) return ['win-filter', 'winFilter'];
  return ['unknown', 'winGeneric', 'restart-as-admin'];
};

const onMac = ({ secureInputActive, accessibilityGranted }: Facts): Finding => {
  const settings = 'open-accessibility-settings';
  if (secureInputActive === true) return ['mac-secure', 'macSecureInput'];
  if (accessibilityGranted === false) return ['mac-a11y', 'macAccessibility', settings];
  return accessibilityGranted === true ? ['unknown', 'macGeneric'] : ['unknown', 'macGeneric', settings];
};

const onLinux = ({ uinputActive, x11Available }: Facts): Finding => {
  if (uinputActive === false) return ['linux-uinput', 'linuxUinput'];
  return x11Available === false ? ['linux-x11', 'linuxX11'] : ['unknown', 'linuxGeneric'];
};

const SYSTEMS = new Map([
  ['win32', onWindows],
  ['darwin', onMac],
  ['linux', onLinux],
]);

export const diagnoseInjectionBlock = (facts: Facts): Required<InjectionDiagnosis> => {
  const [cause, message, action = 'none']: Finding = SYSTEMS.get(facts.platform ?? '')?.(facts) ?? [
    'unknown',
    'generic',
  ];
  return { cause, messageKey: `expansionBlocked.${message}`, action };
};
