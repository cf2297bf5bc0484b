import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { listen } from '#renderer/foundation/bridge.ts';
import type { SuggestionCardModel } from '#shared/records.ts';
import { CARD_STYLES } from './cardStyles.ts';
import { readOverlayStrings, readStorage } from './overlayStrings.ts';
import { cardContent } from './SuggestionCard.tsx';

/** As the other windows have it: the language is for screen readers, and for the marks of quotations. */
const applySettings = (): void => {
  document.documentElement.lang = readStorage('locale') || 'en';
  const stored = readStorage('theme');
  const system = matchMedia('(prefers-color-scheme: light)').matches ? 'light' : 'dark';
  document.documentElement.dataset.theme = stored === 'light' || stored === 'dark' ? stored : system;
};

const afterTwoFrames = (act: () => void) => requestAnimationFrame(() => requestAnimationFrame(act));

/** One card near the caret. It only draws what it is told, and tells of presses. */
const SuggestionPopup = () => {
  const [model, setModel] = useState<SuggestionCardModel | null>(null);
  const [entered, setEntered] = useState(false);

  useEffect(() => {
    applySettings();
    const stop = [
      listen('SuggestionCardModel', (next) => {
        applySettings();
        // The window comes up right after this message.
        flushSync(() => {
          setModel(next);
          setEntered(!next.fresh);
        });
        if (next.fresh) afterTwoFrames(() => setEntered(true));
      }),
      listen('ThemeNotice', applySettings),
    ];
    return () => {
      for (const end of stop) end();
    };
  }, []);

  const content = model && cardContent({ model, texts: readOverlayStrings() });
  return (
    <>
      <style>{CARD_STYLES}</style>
      {content && (
        <div className="stage">
          <div className={entered ? 'card entered' : 'card'}>{content}</div>
        </div>
      )}
    </>
  );
};

export default SuggestionPopup;
