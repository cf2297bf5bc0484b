import { useEffect, useState } from 'react';
import { useExpansionReadiness } from '#renderer/dashboard/expansion/health/useExpansionReadiness.ts';
import { request } from '#renderer/foundation/bridge.ts';
import { requestToken } from '#shared/requestToken.ts';
import { codePoints } from '#shared/text.ts';

/** Nobody wants to hear of a character that is being deleted again. */
const DELAY_MS = 250;

export interface UntypeableChar {
  char: string;
  /** Another of the installed layouts has all that the text needs. */
  elsewhere: boolean;
}

const firstUntypeable = async (text: string): Promise<UntypeableChar | null> => {
  for (const character of new Set(codePoints(text))) {
    // Null: the main process can't tell.
    if ((await request('checkCanTypeChar', character)) !== false) continue;
    const elsewhere = (await request('checkCanTypeWordOnAnyLayout', text)) === true;
    return { char: character, elsewhere };
  }
  return null;
};

/** The first character of a key or prefix that the present keyboard layout lacks. */
export const useUntypeableKeyChar = (text: string, isChecked: boolean): UntypeableChar | null => {
  const { layoutId } = useExpansionReadiness();
  const [found, setFound] = useState<UntypeableChar | null>(null);
  const checked = isChecked ? text : '';

  // biome-ignore lint/correctness/useExhaustiveDependencies: another layout has other characters
  useEffect(() => {
    if (!checked) {
      setFound(null);
      return;
    }
    const checks = requestToken();
    const check = async () => {
      const isCurrent = checks.next();
      const character = await firstUntypeable(checked).catch(() => null);
      if (isCurrent()) setFound(character);
    };
    const timer = setTimeout(check, DELAY_MS);
    // The layout may have been changed in the system's settings.
    window.addEventListener('focus', check);
    return () => {
      checks.cancel();
      clearTimeout(timer);
      window.removeEventListener('focus', check);
    };
  }, [checked, layoutId]);
  return checked ? found : null;
};
