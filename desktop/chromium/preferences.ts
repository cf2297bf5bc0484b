import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** As pages are to know the user's languages, such as "de-AT,de": "LANGUAGE=de_AT:de" or "LANG=de_AT.UTF-8". */
const userLanguages = ({ LC_ALL, LC_MESSAGES, LANG, LANGUAGE }: NodeJS.ProcessEnv): string => {
  const locale = LC_ALL || LC_MESSAGES || LANG || 'C';
  const names = /^(C|POSIX)\b/.test(locale) ? [] : [...(LANGUAGE || locale).split(':'), 'en'];
  const tags = names.map((name) => name.replace(/[.@].*/, '').replace('_', '-')).filter(Boolean);
  const withoutCountry = (tag: string) => [tag, tag.split('-')[0]!];
  return [...new Set(tags.flatMap(withoutCountry))].join() || 'en-US,en';
};

/** What a profile starts with: a file that a page saves is asked for its place, as in any program. */
const preferences = () => ({
  download: { prompt_for_download: true },
  // The browser's own notice of it would hang at the window's edge, an empty white box.
  download_bubble: { partial_view_enabled: false },
  // By itself the browser knows only languages for which it has texts, and those are a package of their own.
  intl: { selected_languages: userLanguages(process.env) },
});

type Preferences = Record<string, Record<string, unknown> | undefined>;

const read = (path: string): Preferences => {
  try {
    return JSON.parse(readFileSync(path, 'utf8')) as Preferences;
  } catch {
    return {};
  }
};

/** Only while no browser runs on the profile: it writes the file itself. */
export const prepareProfile = (profile: string): void => {
  const path = join(profile, 'Default', 'Preferences');
  const held = read(path);
  const ours = Object.entries(preferences());
  const isThere = ours.every(([group, values]) =>
    Object.entries(values).every(([name, value]) => held[group]?.[name] === value),
  );
  if (isThere) return;
  for (const [group, values] of ours) held[group] = { ...held[group], ...values };
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, JSON.stringify(held));
};
