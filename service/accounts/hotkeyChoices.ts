import { z } from 'zod';
import { canBeHotkey } from '#shared/accelerator.ts';
import { collection } from '../http/collection.ts';
import { textBetween } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { admin, type Route, user } from '../http/route.ts';
import type { Versioned } from '../http/versions.ts';
import { type Service, timeText } from '../service.ts';

type HotkeyType = 'hotkey' | 'preview-resource-hotkey';

interface HotkeyRow extends Versioned {
  id: number;
  type: HotkeyType;
  name: string;
  hotkey: string;
  recommended: number;
  created_at: string;
}

/**
 * With Ctrl and a function key, so that no letter is ever lost; Ctrl+F4 closes tabs, Ctrl+F5 loads pages anew, Ctrl+F6 is
 * AI Enhance. Plasma shows its windows with F7, F9 and F10.
 */
const FUNCTION_KEYS = ['F2', 'F3', 'F7', 'F8', 'F9', 'F10', 'F11', 'F12'];
const RECOMMENDED: Record<HotkeyType, string> = { hotkey: 'F8', 'preview-resource-hotkey': 'F11' };

/** The first start offers these; administrators may change them later. */
export const offerHotkeys = ({ db, now }: Service): void =>
  db.transaction(() => {
    if (db.value<number>('SELECT count(*) FROM hotkey_choices')) return;
    const at = timeText(now());
    for (const [type, recommended] of Object.entries(RECOMMENDED))
      for (const key of FUNCTION_KEYS)
        db.insert('hotkey_choices', {
          type,
          name: `CommandOrControl+${key}`,
          hotkey: `CommandOrControl+${key}`,
          recommended: key === recommended,
          created_at: at,
          updated_at: at,
        });
  });

export const recommendedHotkey = ({ db }: Service, type: HotkeyType): string | null =>
  db
    .all<HotkeyRow>('SELECT * FROM hotkey_choices WHERE type = ? AND recommended ORDER BY id', type)
    // Administrators write them by hand.
    .find(({ hotkey }) => canBeHotkey(hotkey))?.hotkey ?? null;

const choices = collection({
  path: '/secured/admin/triggers',
  table: 'hotkey_choices',
  read: admin,
  write: admin,
  body: z.object({
    type: z.enum(['hotkey', 'preview-resource-hotkey']),
    name: textBetween('The name', 1, 100),
    hotkey: textBetween('The hotkey', 1, 100),
    recommended: z.boolean().default(false),
  }),
  columns: (choice) => choice,
  record: (row: HotkeyRow) => ({
    id: row.id,
    type: row.type,
    name: row.name,
    hotkey: row.hotkey,
    recommended: Boolean(row.recommended),
    ...recordTimes(row),
  }),
  search: ['name', 'hotkey'],
  filter: ({ type }) => (type ? [['type = ?', type]] : []),
  missing: 'This hotkey is no longer offered.',
});

export const hotkeyRoutes: Route[] = [user('GET /secured/triggers', choices.list), ...choices.routes];
