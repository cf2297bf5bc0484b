/**
 * What Chromium makes for each window and no test looks at: its address bar's menus, which are web pages by now, and
 * a process for a page that may come. It takes longer than the program's own page.
 */
const UNSEEN = ['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'SpareRendererForSitePerProcess'];

/** Off by playwright's wish; our list takes the place of its own. */
const PLAYWRIGHTS = [
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsUpgrades',
  'OptimizationHints',
  'PaintHolding',
  'ThirdPartyStoragePartitioning',
];

export const SPARING = [`--disable-features=${[...UNSEEN, ...PLAYWRIGHTS].join()}`];
