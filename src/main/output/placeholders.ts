import { type FillValues, tandrivelChipValue, tandrivelDateFillValues } from '#shared/snippet/dateChips.ts';
import { placeholderOf, replacePlaceholders, withEmptyLines } from '#shared/snippet/placeholderSpans.ts';
import { replaceElements } from '#shared/snippet/replaceMarkup.ts';
import { writtenText } from '#shared/snippet/writtenBlanks.ts';
import { getTandrivelDateLocale } from './dateLocale.ts';

export interface SnippetProfile {
  fullName: string;
  email: string;
}

let profile: SnippetProfile = { fullName: '', email: '' };

/** A profile with neither name nor address, as a page sends it before the account has loaded, changes nothing. */
export const setSnippetTandrivelProfileCache = (next: Partial<SnippetProfile> | null | undefined): void => {
  if (!next?.fullName && !next?.email) return;
  profile = { fullName: next.fullName ?? '', email: next.email ?? '' };
};

export const getSnippetTandrivelProfileCache = (): SnippetProfile => ({ ...profile });

/** The texts of all placeholders at this moment. */
export const buildTandrivelPlaceholderFillValues = (
  { fullName, email }: SnippetProfile,
  now = new Date(),
  { clipboardText = '' } = {},
): FillValues => ({
  'clipboard-contents': writtenText(clipboardText),
  ...tandrivelDateFillValues(now, getTandrivelDateLocale()),
  'am-pm': now.getHours() >= 12 ? 'PM' : 'AM',
  'date-time': now.toLocaleString(),
  'time-date-24h': now.toLocaleString('en-GB', {
    day: '2-digit',
    month: '2-digit',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    second: '2-digit',
    hourCycle: 'h23',
  }),
  'full-name': writtenText(fullName),
  email: writtenText(email),
});

/** Stand for "[TAB]" and "[ENTER]" that are text, until the value has been split at the keys. */
export const LITERAL_TAB_MARKER = '\u2063ZQ_LIT_TAB\u2063';
export const LITERAL_ENTER_MARKER = '\u2063ZQ_LIT_ENTER\u2063';

const protectKeyMarkers = (text: string): string =>
  text.replaceAll('[TAB]', LITERAL_TAB_MARKER).replaceAll('[ENTER]', LITERAL_ENTER_MARKER);

export const restoreLiteralKeyMarkers = (text: string): string =>
  text.replaceAll(LITERAL_TAB_MARKER, '[TAB]').replaceAll(LITERAL_ENTER_MARKER, '[ENTER]');

/** Stands for the copied text, which a reader of the HTML would take for words with blanks between. */
const COPIED_MARKER = '\u2063ZQ_COPIED\u2063';

export const withCopiedMarker = (values: FillValues): FillValues =>
  'clipboard-contents' in values ? { ...values, 'clipboard-contents': COPIED_MARKER } : values;

export const putCopiedText = (text: string, copied: string): string =>
  text.replaceAll(COPIED_MARKER, () => protectKeyMarkers(copied));

/** Fills the placeholders and turns the key blocks into "[TAB]" and "[ENTER]"; these two as text are protected. */
export const applyTandrivelPlaceholdersToHtml = (html: string, values: FillValues): string => {
  const filled = replacePlaceholders(withEmptyLines(protectKeyMarkers(html)), (slug, tag) =>
    protectKeyMarkers(tandrivelChipValue(values, slug, tag) ?? ''),
  );
  const press = (tag: string) => {
    const key = /^(tab|enter)-key-block$/i.exec(placeholderOf(tag) ?? '')?.[1];
    return key ? `[${key.toUpperCase()}]` : null;
  };
  return replaceElements(filled, 'div', press, { onOneLine: true });
};
