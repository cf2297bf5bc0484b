/** The windows that are kept ready beside the dashboard, a row each: how they look and behave. */
import type { BrowserWindowConstructorOptions, Display } from 'electron';
import { notify } from '#main/pages.ts';
import { POPUP_WIDTH, popupHeight } from '#shared/suggest/popupSize.ts';
import type { TextIn } from '#shared/translationTable.ts';
import { type Size, shareOf } from './placement.ts';

export interface WindowRow {
  /** The folder of its page in src/renderer. */
  page: string;
  size(display: Display): Size;
  /** Windows: minimised before it hides, so that the window below gets the keyboard back. */
  handsBack?: boolean;
  /** Key of its title in the texts. */
  title?: TextIn<'mainProcess'>;
  /** Floats above everything, on every workspace, and never takes the keyboard. */
  overlay?: boolean;
  /** Its user sizes it, but never below what still holds its controls. */
  least?(display: Display): Size;
  /** macOS: how long the keyboard may be elsewhere before that counts as leaving. */
  awayMs?: number;
  /** A click elsewhere doesn't send it away: its user may be waiting for an answer in it. */
  staysOpen?: boolean;
  /** Moves to the middle, in the right size, when it is dragged onto another display. */
  centred?: boolean;
  options?: BrowserWindowConstructorOptions;
  /** It was left: by a click elsewhere, its close button, or because the program hid it. */
  left?(): void;
}

const list = { centred: true, options: { minimizable: false } } as const;
const quickWindowSize = shareOf(0.7);
const replacementWindowSize = shareOf(0.6);

const overlay = {
  overlay: true,
  options: { minimizable: false, movable: false, hasShadow: false },
} as const;

const rows = {
  QuickAccessWindow: {
    ...list,
    page: 'quick-access',
    size: quickWindowSize,
    title: 'windowTitleQuickAccess',
    left() {
      notify('QuickAccessWindow', 'QuickAccessSignals', 'left');
      notify('MainWindow', 'quickAccessVisibility', { opened: false });
    },
  },
  ReplacementsWindow: {
    ...list,
    page: 'replacements',
    size: replacementWindowSize,
    handsBack: true,
    // What was typed into the form goes with the window.
    awayMs: 250,
    title: 'windowTitleReplacement',
    left: () => notify('ReplacementsWindow', 'replacementWindowReset', true),
  },
  MultipleResourcesWindow: {
    ...list,
    page: 'picker',
    size: quickWindowSize,
    handsBack: true,
    title: 'windowTitleMultipleResources',
    left: () => notify('MultipleResourcesWindow', 'pickerWindowReset', true),
  },
  PreviewResourcesWindow: {
    ...list,
    page: 'preview',
    size: quickWindowSize,
    title: 'windowTitlePreviewResource',
    left: () => notify('MainWindow', 'previewVisibility', false),
  },
  AICommandWindow: {
    page: 'ai-command',
    staysOpen: true,
    size: ({ workArea }) => ({
      width: Math.round(0.8 * workArea.width + 100),
      height: Math.round(0.75 * workArea.height),
    }),
    least: ({ workArea }) => ({
      width: Math.round(0.4 * workArea.width),
      height: Math.round(0.4 * workArea.height),
    }),
    left: () => notify('AICommandWindow', 'aiCommandWindowLeft'),
  },
  WhisperOverlayWindow: {
    ...overlay,
    page: 'dictation',
    size: () => ({ width: 250, height: 90 }),
    options: { ...overlay.options, backgroundColor: '#d9000000' },
  },
  SuggestOverlayWindow: {
    ...overlay,
    page: 'suggestions',
    size: () => ({ width: POPUP_WIDTH, height: popupHeight(5, 'suggest') }),
    options: {
      ...overlay.options,
      transparent: true,
      backgroundColor: '#00000000',
      acceptFirstMouse: true,
    },
  },
} satisfies Record<string, WindowRow>;

export type ReadyKind = keyof typeof rows;

/** In the order in which they are made. */
export const windowRows: Record<ReadyKind, WindowRow> = rows;
export const READY_KINDS = Object.keys(rows) as ReadyKind[];
