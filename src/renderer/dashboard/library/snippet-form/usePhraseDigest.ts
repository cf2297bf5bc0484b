import { useCallback, useEffect, useState } from 'react';
import { ask } from '#renderer/foundation/bridge.ts';
import type { PhraseDigest } from '#shared/records.ts';

/** Heard by every screen that shows phrases which the user types often. */
export const PHRASE_DIGEST_CHANGED = 'phrase-digest:changed';

export const announcePhraseChange = (): void => {
  window.dispatchEvent(new Event(PHRASE_DIGEST_CHANGED));
};

export const usePhraseDigest = () => {
  const [digest, setDigest] = useState<PhraseDigest | null>(null);

  const refresh = useCallback(async () => {
    const answer = await ask('readPhraseDigest');
    if (Array.isArray(answer?.candidates)) setDigest(answer);
  }, []);

  useEffect(() => {
    void refresh();
    window.addEventListener(PHRASE_DIGEST_CHANGED, refresh);
    return () => window.removeEventListener(PHRASE_DIGEST_CHANGED, refresh);
  }, [refresh]);

  const dismiss = useCallback(async (hash: string) => {
    setDigest(
      (shown) => shown && { ...shown, candidates: shown.candidates.filter((phrase) => phrase.hash !== hash) },
    );
    await ask('dismissMinedPhrase', { hash });
    announcePhraseChange();
  }, []);

  return { digest, dismiss, refresh };
};
