import { z } from 'zod';
import { pathId } from '../http/queryValues.ts';
import { readBody } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { requireAdmin } from '../http/requireAdmin.ts';
import { type Route, user } from '../http/route.ts';
import { timeText } from '../service.ts';
import { accountRow, triggersStateOf } from './accountRecord.ts';
import { mergedTriggersState } from './saveAccount.ts';
import { countExpansion } from './statistics.ts';

const DEMO_COUNTERS = {
  bare: 'demoBareExpansions',
  symbol: 'demoSymbolExpansions',
  single: 'demoSingleExpansions',
  later: 'demoLaterExpansions',
} as const;

const expansion = z.object({
  resources_success: z.literal(true),
  chars_saved: z.number().int().positive().max(10_000_000).optional(),
  demo: z.boolean().default(false),
  demoPart: z.enum(['bare', 'symbol', 'single', 'later']).optional(),
});

const outcome = z.object({
  outcome: z.enum(['finished', 'skipped']),
  step: z.string().min(1).max(200).optional(),
  stepNumber: z.number().int().min(1).max(99).optional(),
});

interface StatisticsRow {
  resources_success: number;
  resources_error: number;
  created_at: string;
  updated_at: string;
}

export const statisticsRoutes: Route[] = [
  user('POST /secured/statistics/increment', ({ service, caller, body }) => {
    const { chars_saved, demo, demoPart } = readBody(expansion, body);
    // Everybody sends these all day, and each wait for the disk would hold up all others.
    service.db.note(() => {
      countExpansion(service, caller.accountId, { success: 1, charsSaved: chars_saved ?? 0, demo });
      if (!demo) return;
      const state = triggersStateOf(accountRow(service, caller.accountId));
      const part = demoPart && DEMO_COUNTERS[demoPart];
      const counters = {
        demoExpansions: state.demoExpansions + 1,
        ...(part ? { [part]: state[part] + 1 } : {}),
      };
      service.db.update(
        'accounts',
        caller.accountId,
        mergedTriggersState(service, caller.accountId, counters),
      );
    });
    return {};
  }),

  user('GET /secured/statistics/:id', ({ service, caller, params }) => {
    const id = pathId(params.id);
    if (id !== caller.accountId) requireAdmin(service, caller);
    const row = service.db.one<StatisticsRow>('SELECT * FROM statistics WHERE account_id = ?', id);
    if (!row) return null;
    return {
      id,
      user_id: id,
      resources_success: row.resources_success,
      // Counted among the successful ones; they don't tell whether the user has got anywhere.
      demo_expansions: triggersStateOf(accountRow(service, id)).demoExpansions,
      resources_error: row.resources_error,
      resources_count: service.db.value<number>(
        'SELECT count(*) FROM snippets WHERE user_id = ? AND destroy_time IS NULL',
        id,
      ),
      ...recordTimes(row),
    };
  }),

  user('POST /secured/tutorial-outcome', ({ service, caller, body }) => {
    const tutorialOutcome = { ...readBody(outcome, body), at: timeText(service.now()) };
    service.db.update(
      'accounts',
      caller.accountId,
      mergedTriggersState(service, caller.accountId, { tutorialOutcome }),
    );
    return {};
  }),
];
