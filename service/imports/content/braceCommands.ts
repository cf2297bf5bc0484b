/** Placeholders in single braces: "{clipboard}", "{formtext: name=city}", "{time: YYYY-MM-DD}". */
import { letterDate } from './dates.ts';
import { choicePart, type Dialect, fieldPart, keyPart, readPlaceholders, readSettings } from './dialect.ts';
import { NoCounterpart } from './parts.ts';

const COMMAND = /\{(=|[a-z]{2,20}\b)(:?)([^{}]*)\}/gi;

const OTHERS = new Set(
  (
    '= if elseif else endif repeat endrepeat formtoggle endformtoggle formdate site run urlload urlsend ' +
    'url button endbutton wait click image link dbselect dbinsert dbupdate dbdelete error lower upper replace'
  ).split(' '),
);

const daysOf = (shift: string | undefined): number => {
  if (!shift) return 0;
  const [, count, unit] = /^([+-]?\d{1,5})\s*([DW])$/i.exec(shift.trim()) ?? [];
  if (!count) throw new NoCounterpart(`shift=${shift}`);
  return Number(count) * (unit!.toUpperCase() === 'W' ? 7 : 1);
};

/** Other files than those of the program that writes them may hold braces that mean nothing. */
export const braceCommands =
  ({ strict }: { strict: boolean }): Dialect =>
  (text, around) =>
    readPlaceholders(text, COMMAND, around, ([all, command = '', colon, setting = '']) => {
      if (setting && !colon && command !== '=') return null;
      const name = command.toLowerCase();
      const { loose, named, options } = readSettings(setting, ';', around);
      switch (name) {
        case 'clipboard':
          return { token: 'clipboard-contents' };
        case 'cursor':
          return [];
        case 'formtext':
        case 'formparagraph':
          return strict || named.get('name') ? fieldPart(named.get('name'), around) : null;
        case 'formmenu':
          if (named.get('multiple') === 'yes') throw new NoCounterpart(all);
          return options.length ? choicePart(named.get('name'), options, around) : null;
        case 'time':
          return loose[0] && (strict || /yy/i.test(loose[0]))
            ? letterDate(loose[0], daysOf(named.get('shift')))
            : null;
        case 'key': {
          const key = keyPart(loose[0] ?? '');
          if (!key && strict) throw new NoCounterpart(all);
          return key;
        }
        case 'user':
          if (strict && loose[0] === 'email') return { token: 'email' };
          if (strict && loose[0] === 'name') return { token: 'full-name' };
          break;
        case 'snippet':
        case 'import':
          return strict && loose[0] ? around.snippet(loose[0]) : null;
        case 'note':
        case 'endnote':
          return strict ? [] : null;
      }
      if (strict && (OTHERS.has(name) || name === 'user')) throw new NoCounterpart(all);
      return null;
    });
