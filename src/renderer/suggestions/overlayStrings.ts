/** The popup's texts. It has no language of its own: the other windows leave theirs in the common storage. */
const FALLBACKS = {
  insert: 'insert',
  navigate: 'navigate',
  dismiss: 'dismiss',
  save: 'save',
  never: 'never',
  keepTyping: 'keep typing to ignore',
  replaces: 'replaces',
  typedTimes: 'typed',
  saveAsSnippet: 'Save as snippet',
  turnOff: 'Turn off',
  turnOffSuggest: 'Turns off Tandrivel Suggest (the snippet popup). Turn it back on in Settings → AI.',
  turnOffRecall: 'Turns off Tandrivel Zazazo. Turn it back on in Settings → AI.',
  turnOffDiscovery:
    'Turns off Suggested snippets (this offer and the list on My Snippets). Turn it back on in Settings → AI.',
};

export type SuggestOverlayStrings = typeof FALLBACKS;

export const readStorage = (key: string): string | null => {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
};

export const readOverlayStrings = (): SuggestOverlayStrings => {
  let stored: Record<string, unknown> = {};
  try {
    stored = JSON.parse(readStorage('zqOverlayStrings') ?? '{}') ?? {};
  } catch {
    // The English texts serve.
  }
  const texts = { ...FALLBACKS };
  for (const name of Object.keys(FALLBACKS) as (keyof SuggestOverlayStrings)[]) {
    const text = stored[name];
    if (typeof text === 'string' && text) texts[name] = text;
  }
  return texts;
};
