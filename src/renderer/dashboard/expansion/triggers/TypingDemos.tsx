/** A text field that plays how a trigger becomes its snippet: by itself, or by a hotkey. */
import Box from '@mui/material/Box';
import { Fragment, useEffect, useState } from 'react';
import { useLocale, useTranslate } from '#renderer/foundation/translation.tsx';
import { LANGUAGE_DEMOS } from '#shared/tutorial/demoTable.ts';
import { FIRST_SCENE, nextScene } from './typingDemoSteps.ts';

interface Film {
  typed: string;
  expanded: string;
  rightToLeft?: boolean;
  /** A hotkey is pressed behind the word; its keys show as far as they are known. */
  withHotkey?: boolean;
  keys?: readonly string[];
}

const ENGLISH = { word: 'hello', expanded: 'Hello! 👋' };
const ARABIC = { word: 'سلام', expanded: 'سلام 👋' };

/** The texts of the lessons begin with the greeting of their language, up to the exclamation mark. */
const useGreeting = (): string => {
  const { locale } = useLocale();
  const text = locale === 'en' ? undefined : LANGUAGE_DEMOS.get(locale)?.value;
  return text ? `${text.slice(0, text.search(/[!！]/) + 1)} 👋` : ENGLISH.expanded;
};

const KeyCaps = ({ keys, pressed }: { keys: readonly string[]; pressed: boolean }) => {
  const t = useTranslate();
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 0.75, mb: 1.5 }}>
      <span>{t('triggers.activationMode.hotkey.descriptionPrefix')}</span>
      {keys.map((key, index) => (
        <Fragment key={key}>
          {index > 0 && <span aria-hidden>+</span>}
          <Box
            component="kbd"
            sx={{
              px: 1,
              border: 1,
              borderBottomWidth: pressed ? 1 : 3,
              borderColor: pressed ? 'primary.main' : 'divider',
              borderRadius: 0.8,
              bgcolor: pressed ? 'primary.main' : 'action.hover',
              color: pressed ? '#fff' : 'text.primary',
              fontFamily: 'inherit',
              fontWeight: 700,
              transform: pressed ? 'translateY(1px)' : undefined,
            }}
          >
            {key}
          </Box>
        </Fragment>
      ))}
    </Box>
  );
};

const TypingDemo = ({ typed, expanded, rightToLeft = false, withHotkey = false, keys = [] }: Film) => {
  const [scene, setScene] = useState(FIRST_SCENE);
  const film = [typed, ...keys].join('+');
  // biome-ignore lint/correctness/useExhaustiveDependencies: another film begins anew
  useEffect(() => setScene(FIRST_SCENE), [film]);
  useEffect(() => {
    const { afterMs, scene: next } = nextScene(scene, typed.length, withHotkey);
    const timer = setTimeout(() => setScene(next), afterMs);
    return () => clearTimeout(timer);
  }, [scene, typed, withHotkey]);

  const isExpanded = scene.phase === 'expanded';
  return (
    // Nothing to read: the cards beside it say the same in words.
    <div aria-hidden>
      {keys.length > 0 && <KeyCaps keys={keys} pressed={scene.phase === 'pressing'} />}
      <Box
        dir={rightToLeft ? 'rtl' : 'ltr'}
        sx={{
          px: 2,
          py: 1.25,
          border: 1,
          borderColor: isExpanded ? 'primary.main' : 'divider',
          borderRadius: '12px',
          fontWeight: isExpanded ? 700 : 400,
        }}
      >
        {isExpanded ? expanded : typed.slice(0, scene.typed)}
        <Box component="span" sx={{ color: 'primary.main' }}>
          ▍
        </Box>
      </Box>
    </div>
  );
};

export const InlineTypingDemo = ({ trigger = ENGLISH.word }: { trigger?: string }) => (
  <TypingDemo typed={trigger} expanded={useGreeting()} />
);
export const InlineTypingDemoRtl = ({ prefix = '' }: { prefix?: string }) => (
  <TypingDemo typed={prefix + ARABIC.word} expanded={ARABIC.expanded} rightToLeft />
);
export const HotkeyTypingDemo = ({ hotkeyParts = [] }: { hotkeyParts?: readonly string[] }) => (
  <TypingDemo typed={ENGLISH.word} expanded={useGreeting()} withHotkey keys={hotkeyParts} />
);
export const HotkeyTypingDemoRtl = ({ hotkeyParts = [] }: { hotkeyParts?: readonly string[] }) => (
  <TypingDemo typed={ARABIC.word} expanded={ARABIC.expanded} withHotkey keys={hotkeyParts} rightToLeft />
);
