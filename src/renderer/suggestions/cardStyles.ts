import { createThemeColor } from '#renderer/ui/theme.ts';
import type { Theme } from '#shared/records.ts';
import {
  CARD_INSET,
  FOOTER_HEIGHT,
  RECALL_LINE_HEIGHT,
  ROW_HEIGHT,
  SHADOW_BLEED,
} from '#shared/suggest/popupSize.ts';

const colours = (theme: Theme): string => {
  const { background, text, divider, primary } = createThemeColor(theme).palette as {
    background: { paper: string };
    text: { primary: string; secondary: string };
    divider: string;
    primary: { main: string };
  };
  const chosen = theme === 'dark' ? 'rgba(48, 169, 214, 0.22)' : 'rgba(48, 169, 214, 0.16)';
  const shadow = theme === 'dark' ? 'rgba(0, 0, 0, 0.55)' : 'rgba(20, 30, 40, 0.28)';
  return `
    --surface: ${background.paper}; --text: ${text.primary}; --quiet: ${text.secondary}; --line: ${divider};
    --accent: ${primary.main}; --on-accent: #10222b; --chosen: ${chosen}; --shadow: ${shadow};`;
};

/** Heights as the main process counts on them. */
export const CARD_STYLES = `
  html, html.dark, html:not(.light) { background: transparent; }
  html[data-theme='dark'] {${colours('dark')} color-scheme: dark; }
  html[data-theme='light'] {${colours('light')} color-scheme: light; }
  body { margin: 0; overflow: hidden; user-select: none; cursor: default;
    font: 13px/1.35 Lato, -apple-system, system-ui, sans-serif; }
  .stage { box-sizing: border-box; height: 100vh; padding: ${SHADOW_BLEED}px; }
  .card { position: relative; box-sizing: border-box; height: 100%; padding: ${CARD_INSET}px; overflow: hidden;
    border-radius: 12px; background: var(--surface); color: var(--text);
    box-shadow: inset 0 0 0 1px var(--line), 0 6px 18px var(--shadow);
    opacity: 0; transform: translateY(6px) scale(0.985); }
  .card.entered { opacity: 1; transform: none; transition: opacity 130ms ease-out, transform 130ms ease-out; }
  .hints { display: flex; align-items: center; gap: 12px; box-sizing: border-box; white-space: nowrap;
    font-size: 11px; color: var(--quiet); }
  .hints.top { justify-content: center; height: ${FOOTER_HEIGHT - 4}px; margin-bottom: 4px; padding-bottom: 1px;
    border-bottom: 1px solid var(--line); }
  .hints.bottom { justify-content: flex-end; gap: 9px; height: ${FOOTER_HEIGHT}px; }
  .key { display: inline-block; margin-right: 4px; padding: 1px 4px; border-radius: 4px; font-weight: 600;
    line-height: 14px; color: var(--text); box-shadow: inset 0 0 0 1px var(--line); }
  .key.accent { background: var(--accent); color: var(--on-accent); box-shadow: none; }
  .row { position: relative; display: flex; align-items: center; gap: 10px; box-sizing: border-box;
    height: ${ROW_HEIGHT}px; padding: 0 10px; border-radius: 8px; cursor: pointer; }
  .row[aria-selected='true'] { background: var(--chosen); }
  .row[aria-selected='true'].marked::before { content: ''; position: absolute; left: 0; top: 9px; bottom: 9px;
    width: 3px; border-radius: 2px; background: var(--accent); }
  .row:hover:not([aria-selected='true']) { background: var(--line); }
  .chip { flex: none; box-sizing: border-box; max-width: 96px; padding: 2px 7px; border-radius: 6px;
    box-shadow: inset 0 0 0 1px var(--line); font: 600 12px/16px ui-monospace, monospace; }
  .icon { flex: none; width: 20px; text-align: center; }
  .lines { flex: 1; min-width: 0; }
  .cut { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
  .name { font-weight: 600; }
  .detail { font-size: 12px; color: var(--quiet); }
  .replaces { height: ${RECALL_LINE_HEIGHT}px; padding: 0 10px; font-size: 11px; line-height: ${RECALL_LINE_HEIGHT}px;
    color: var(--quiet); }
  .turn-off { margin-right: -3px; padding: 2px 3px; border: 0; border-radius: 4px; background: none; color: inherit; font: inherit;
    cursor: pointer; }
  .power { width: 11px; height: 11px; vertical-align: -1px; fill: none; stroke: currentColor; stroke-width: 1.8;
    stroke-linecap: round; }
  .turn-off:hover { color: var(--text); background: var(--line); }
  .tip { position: absolute; left: ${CARD_INSET}px; right: ${CARD_INSET}px; z-index: 1; display: none;
    padding: 7px 10px; border-radius: 8px; background: var(--text); color: var(--surface); white-space: normal;
    text-align: left; line-height: 1.4; pointer-events: none; }
  .turn-off:hover + .tip { display: block; }
  .top .tip { top: ${CARD_INSET + FOOTER_HEIGHT - 2}px; }
  .bottom .tip { bottom: ${CARD_INSET + FOOTER_HEIGHT - 2}px; }
  @media (prefers-reduced-motion: reduce) { .card { transform: none; } .card.entered { transition: none; } }
`;
