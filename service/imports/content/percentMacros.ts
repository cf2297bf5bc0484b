/** Placeholders between percent signs: "%clipboard", "%fill:name%", "%Y-%m-%d". */
import { letterDate, strftimeDate } from './dates.ts';
import {
  choicePart,
  type Dialect,
  fieldPart,
  keyPart,
  readPlaceholders,
  readSettings,
  type Surroundings,
} from './dialect.ts';
import { NoCounterpart, type Part } from './parts.ts';

const DATE = '%[-1]?[YyBbmdeAaHIMSp]';
/** Each of these is tried at every percent sign, and ends at the next one at the latest. */
const MACRO = new RegExp(
  [
    '%(fill|filltext|fillarea|fillpopup|fillpart|key|snippet|date):([^%]*)%',
    '%(clipboard|fillpartend%|[%|<>])',
    `(?:%@([+-]\\d{1,5})([A-Za-z]))?(${DATE}(?:[-/.,: ]{1,2}${DATE})*)`,
  ].join('|'),
  'g',
);

const isDate = (pattern: string) => /%[-1]?[Yy]/.test(pattern) && /%[-1]?[de]/.test(pattern);

const fillIn = (kind: string, text: string, around: Surroundings): Part => {
  const { loose, named, options } = readSettings(text, ':', around);
  if (kind === 'fillpopup') return choicePart(named.get('name'), options, around);
  return fieldPart(named.get('name') ?? loose[0], around);
};

const DAY_UNITS: Record<string, number> = { D: 1, d: 1, W: 7, w: 7 };

/** A file of the program that writes them has no percent sign that means nothing; others may. */
export const percentMacros =
  ({ strict }: { strict: boolean }): Dialect =>
  (text, around) =>
    readPlaceholders(text, MACRO, around, ([all, kind, setting = '', word, shift, unit, date]) => {
      if (date) {
        if (!strict && !isDate(date)) return null;
        const days = Number(shift ?? 0) * (shift ? (DAY_UNITS[unit!] ?? Number.NaN) : 0);
        if (Number.isNaN(days)) throw new NoCounterpart(all);
        return strftimeDate(date, days);
      }
      if (word === '%') return strict ? '%' : null;
      if (word === 'clipboard') return { token: 'clipboard-contents' };
      // Where the caret goes afterwards.
      if (word) return strict || word === '|' ? [] : null;
      switch (kind) {
        case 'key': {
          const key = keyPart(setting);
          if (!key) throw new NoCounterpart(all);
          return key;
        }
        case 'snippet':
          return around.snippet(setting);
        case 'date':
          // Batch files cut their date out like this: "%date:~4%".
          return strict || /yy/i.test(setting) ? letterDate(setting) : null;
        case 'fillpart':
          throw new NoCounterpart('fillpart');
        default:
          return fillIn(kind!, setting, around);
      }
    });
