/** A word that turns into its snippet while one watches: once, or with and without its prefix. */

import Box from '@mui/material/Box';
import type { ReactNode } from 'react';
import { CapText } from '#renderer/ui/CapText.tsx';
import { KeyCap } from '#renderer/ui/KeyCap.tsx';
import { accentColor } from '#renderer/ui/theme.ts';
import { DemoWindowFrame } from './DemoWindowFrame.tsx';
import { contrastFilm, isRightToLeft, singleFilm } from './films.ts';
import { PrefixModeSwitcher } from './PrefixModeSwitcher.tsx';
import { useFilm } from './useFilm.ts';

export interface DrawnDemo {
  /** The snippet's text once it has expanded, else what has been typed. */
  text: string;
  expanded: boolean;
  flash: boolean;
  rtl: boolean;
  caption: string;
  /** The sign for the two ways, where both are played. */
  switcher?: ReactNode;
}

interface Common {
  loop?: boolean;
  /** Draws the demo in place of the built-in window. */
  render?: (demo: DrawnDemo) => ReactNode;
}

interface SingleProps extends Common {
  nativeAbbrev?: string;
  nativeValue?: string;
  /** What is pressed after the word, where it doesn't expand by itself. */
  hotkey?: string | undefined;
  /** May hold "{{trigger}}", or "{{key}}" and "{{hotkey}}". */
  typeCaption?: string;
  expandedCaption?: string;
  captionClassName?: string;
}

interface ContrastProps extends Common {
  literal: string;
  word: string;
  value: string;
  title: string;
  withLabel: string;
  withoutLabel: string;
}

const WORD = 'hello';

const typedLook = { fontFamily: 'monospace', fontSize: '1.8rem', fontWeight: 700 };

const Cursor = () => (
  <Box component="span" aria-hidden sx={{ opacity: 0.55 }}>
    ▍
  </Box>
);

const SingleTypingDemo = ({
  nativeAbbrev,
  nativeValue = '',
  hotkey = '',
  typeCaption = 'type {{trigger}}',
  expandedCaption = '',
  captionClassName,
  loop = true,
  render,
}: SingleProps) => {
  const word = nativeAbbrev || WORD;
  const { typed, expanded, flash } = useFilm(() => singleFilm(word, hotkey !== ''), loop);
  const rtl = isRightToLeft(word);
  if (render) {
    return render({ text: expanded ? nativeValue : typed, expanded, flash, rtl, caption: expandedCaption });
  }
  return (
    <>
      <DemoWindowFrame flash={flash} rtl={rtl}>
        {expanded ? (
          <Box sx={{ fontSize: '1.6rem' }}>{nativeValue}</Box>
        ) : (
          <Box sx={{ ...typedLook, whiteSpace: rtl ? 'normal' : 'nowrap' }}>
            {typed}
            <Cursor />
            {hotkey && typed === word && <KeyCap>{hotkey}</KeyCap>}
          </Box>
        )}
      </DemoWindowFrame>
      <Box
        role="status"
        className={captionClassName}
        sx={
          captionClassName
            ? undefined
            : { mt: 1.25, minHeight: 28, color: 'text.secondary', textAlign: 'center' }
        }
      >
        {expanded ? (
          expandedCaption
        ) : (
          <CapText text={typeCaption} caps={{ trigger: word, key: word, hotkey }} />
        )}
      </Box>
    </>
  );
};

const ContrastTypingDemo = (props: ContrastProps) => {
  const { literal, word, value, title, loop = true, render, ...labels } = props;
  const { typed, expanded, flash, withPrefix } = useFilm(() => contrastFilm(literal, word), loop);
  const rtl = isRightToLeft(word);
  const switcher = (compact: boolean) => (
    <PrefixModeSwitcher withPrefix={withPrefix} compact={compact} {...labels} />
  );
  if (render) {
    const text = expanded ? value : typed;
    return render({ text, expanded, flash, rtl, caption: title, switcher: switcher(true) });
  }
  const [symbol = '', ...rest] = typed;
  return (
    <>
      <DemoWindowFrame flash={flash} rtl={rtl}>
        {switcher(false)}
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.25, minHeight: 48, mt: 1 }}>
          {expanded ? (
            <>
              <Box component="span" sx={{ fontFamily: 'monospace', color: 'text.secondary' }}>
                {typed}
              </Box>
              <span aria-hidden>→</span>
              <Box
                component="span"
                sx={{
                  display: '-webkit-box',
                  WebkitBoxOrient: 'vertical',
                  WebkitLineClamp: 2,
                  overflow: 'hidden',
                }}
              >
                {value}
              </Box>
            </>
          ) : (
            <Box component="span" sx={typedLook}>
              {withPrefix && symbol ? (
                <>
                  <Box component="span" sx={{ color: accentColor, fontWeight: 900 }}>
                    {symbol}
                  </Box>
                  {rest.join('')}
                </>
              ) : (
                typed
              )}
              <Cursor />
            </Box>
          )}
        </Box>
      </DemoWindowFrame>
      <Box sx={{ mt: 1.5, color: 'text.secondary', textAlign: 'center' }}>{title}</Box>
    </>
  );
};

interface Props extends SingleProps {
  /** With it, the snippet is typed with its prefix and then as this bare word. */
  contrastWord?: string;
  contrastTitle?: string;
  contrastWithLabel?: string;
  contrastWithoutLabel?: string;
}

export const TypingDemo = ({
  contrastWord,
  contrastTitle = '',
  contrastWithLabel = '',
  contrastWithoutLabel = '',
  ...single
}: Props) => {
  const { nativeAbbrev, nativeValue = '', loop = true, render } = single;
  // Another word is another film.
  const film = [nativeAbbrev, contrastWord, single.hotkey, loop].join('\n');
  if (!contrastWord || !nativeAbbrev) return <SingleTypingDemo key={film} {...single} />;
  return (
    <ContrastTypingDemo
      key={film}
      literal={nativeAbbrev}
      word={contrastWord}
      value={nativeValue}
      title={contrastTitle}
      withLabel={contrastWithLabel}
      withoutLabel={contrastWithoutLabel}
      loop={loop}
      render={render}
    />
  );
};
