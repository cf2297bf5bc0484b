/** What `chromium/pageLink.ts` puts around the two scripts of a page. */
declare const PAGE_CONTEXT: {
  /** Names that only this page's two worlds know. */
  channel: { preload: string; page: string };
  /** Where synchronous questions go, and what proves that the preload asks. */
  sync: { url: string; secret: string };
  /** The window is see-through around what its page paints. */
  transparent: boolean;
  process: { platform: string; arch: string; env: Record<string, string> };
};
/** The page's line to the main process; only the preload's world has it. */
declare const sendToMain: (message: string) => void;
