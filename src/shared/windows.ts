/** The program's windows that carry a page of its own. */
export const WINDOW_KINDS = [
  'MainWindow',
  'QuickAccessWindow',
  'ReplacementsWindow',
  'MultipleResourcesWindow',
  'PreviewResourcesWindow',
  'AICommandWindow',
  'WhisperOverlayWindow',
  'SuggestOverlayWindow',
] as const;

export type WindowKind = (typeof WINDOW_KINDS)[number];
