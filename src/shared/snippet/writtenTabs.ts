/** How a tab stands in HTML. Browsers show it by the style; word processors only take one that is written as a number. */
export const TAB_STYLE = 'white-space: pre;';

export const withWrittenTabs = (html: string): string =>
  html.replace(/\t+/g, (tabs) => `<span style="${TAB_STYLE}">${'&#9;'.repeat(tabs.length)}</span>`);
