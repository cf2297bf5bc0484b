import { accountRow } from '../accounts/accountRecord.ts';
import type { Call } from '../http/route.ts';
import { Problem } from '../problem.ts';
import { type Service, timeText } from '../service.ts';

export type BillingOwner = 'user' | 'company';

/** Which of its two balances a pool pays from. */
export type CreditKind = 'ai' | 'speech';

/** Who pays for a run: the account itself, or the company that it belongs to. */
export interface Pool {
  accountId: number;
  companyId: number | null;
  owner: BillingOwner;
}

const COLUMNS = { ai: 'ai_credits', speech: 'ai_speech_credits' } as const;

const rowOf = ({ owner, accountId, companyId }: Pool) =>
  owner === 'company' ? { table: 'companies', id: companyId! } : { table: 'accounts', id: accountId };

/** The company pays only for its members; for anybody else the account does. */
export const poolFor = (service: Service, accountId: number, wanted: BillingOwner | undefined): Pool => {
  const companyId = accountRow(service, accountId).company_id;
  return { accountId, companyId, owner: wanted === 'company' && companyId ? 'company' : 'user' };
};

export const balanceOf = ({ db }: Service, pool: Pool, kind: CreditKind): number => {
  const { table, id } = rowOf(pool);
  return db.value<number | undefined>(`SELECT ${COLUMNS[kind]} FROM ${table} WHERE id = ?`, id) ?? 0;
};

/** The runs under way that one balance pays for. */
interface Spending {
  running: number;
  /** What they may still take from it. */
  promised: number;
  waiting: (() => void)[];
}

const spendingOf = new WeakMap<Service, Map<string, Spending>>();

const findSpending = (service: Service, pool: Pool, kind: CreditKind): Spending => {
  const all = spendingOf.get(service) ?? new Map<string, Spending>();
  spendingOf.set(service, all);
  const { table, id } = rowOf(pool);
  const key = `${table} ${id} ${kind}`;
  const spending = all.get(key) ?? { running: 0, promised: 0, waiting: [] };
  all.set(key, spending);
  return spending;
};

/**
 * Runs only what the balance can pay for. Sixty runs at once must not each see the same last credit: who asks for more
 * than those under way leave waits until they are paid. What is too much for the balance alone still runs, for what is
 * left. `run` ends with the payment.
 */
export const whileAffordable = async <Result>(
  service: Service,
  pool: Pool,
  kind: CreditKind,
  price: number,
  run: () => Promise<Result>,
): Promise<Result> => {
  if (!service.charges) return run();
  const spending = findSpending(service, pool, kind);
  const left = () => balanceOf(service, pool, kind);
  while (spending.running && left() > 0 && left() - spending.promised < price)
    await new Promise<void>((wake) => spending.waiting.push(wake));
  if (left() <= 0) throw new Problem(402, 'OUT_OF_CREDITS', 'There are no credits left to pay for this.');
  spending.running += 1;
  spending.promised += price;
  try {
    return await run();
  } finally {
    spending.running -= 1;
    spending.promised = spending.running ? spending.promised - price : 0;
    for (const wake of spending.waiting.splice(0)) wake();
  }
};

/** What was run, for the user's own list and the administrators'. Never what it was run on. */
export interface Run {
  featureType: 'ai_command' | 'ai_chat' | 'whisper';
  status: 'completed' | 'failed' | 'cancelled';
  commandSource?: 'saved' | 'enhance' | null | undefined;
  commandName?: string | undefined;
  commandText?: string | undefined;
  model?: string | undefined;
  language?: string | undefined;
  errorType?: string | undefined;
  durationSeconds?: number | undefined;
  wordCount?: number | undefined;
  /** As the program that asked says it. */
  appVersion?: string | undefined;
  appOs?: string | undefined;
  whisperLanguage?: string | undefined;
}

export interface Receipt {
  charged: number;
  left: number;
  usageId: number;
}

const tellAbout = (service: Service, pool: Pool, kind: CreditKind, { charged, left, usageId }: Receipt) => {
  const { db, events } = service;
  const own = [pool.accountId];
  events.toAccounts(own, 'analytics_updated', { id: usageId });
  if (!charged) return;
  const company = pool.owner === 'company';
  events.toAccounts(own, 'credits_updated', { company, ...(kind === 'speech' ? { ai_speech: left } : {}) });
  if (!company) return;
  const members = db.all<{ id: number }>('SELECT id FROM accounts WHERE company_id = ?', pool.companyId);
  events.toAccounts(
    members.map(({ id }) => id),
    'company_credits_updated',
  );
};

/** Notes a run and takes its price from the pool, both or neither. A pool never goes below 0. */
export const settleRun = (service: Service, pool: Pool, kind: CreditKind, run: Run, price = 0): Receipt => {
  const { db } = service;
  return db.transaction(() => {
    const balance = balanceOf(service, pool, kind);
    const charged = service.charges ? Math.min(price, balance) : 0;
    const left = balance - charged;
    const { table, id } = rowOf(pool);
    if (charged) db.update(table, id, { [COLUMNS[kind]]: left });
    const now = timeText(service.now());
    const seen = db.one<{ last_seen_app_version: string | null; last_seen_platform: string | null }>(
      'SELECT last_seen_app_version, last_seen_platform FROM accounts WHERE id = ?',
      pool.accountId,
    );
    const consumed = run.status === 'completed' ? charged : null;
    const usageId = db.insert('ai_usage', {
      user_id: pool.accountId,
      company_id: pool.owner === 'company' ? pool.companyId : null,
      feature_type: run.featureType,
      command_source: run.commandSource ?? null,
      command_name: run.commandName?.slice(0, 300) || null,
      command_text: run.commandText?.trim().slice(0, 300) || null,
      transcription_model: run.model ?? null,
      language: run.language ?? null,
      status: run.status,
      error_type: run.errorType ?? null,
      ai_credits_consumed: kind === 'ai' ? consumed : null,
      ai_speech_credits_consumed: kind === 'speech' ? consumed : null,
      remaining_credits_at_time: left,
      billing_owner: pool.owner,
      duration_seconds: run.durationSeconds ?? null,
      word_count: run.wordCount ?? null,
      client_app_version: run.appVersion ?? seen?.last_seen_app_version ?? null,
      client_app_os: run.appOs ?? seen?.last_seen_platform ?? null,
      client_whisper_language: run.whisperLanguage ?? null,
      created_at: now,
      updated_at: now,
    });
    const receipt = { charged, left, usageId };
    db.afterCommit(() => tellAbout(service, pool, kind, receipt));
    return receipt;
  });
};

/** For administrators, who see what keeps failing. */
const noteAiError = ({ db, now }: Service, accountId: number, { code, message }: Problem) => {
  const time = timeText(now());
  db.insert('ai_errors', { user_id: accountId, message, code, created_at: time, updated_at: time });
};

/** A run without a result costs nothing, but is listed: as cancelled when its caller hung up. */
export const settleFailure = (
  { service, hungUp }: Pick<Call, 'service' | 'hungUp'>,
  pool: Pool,
  kind: CreditKind,
  run: Omit<Run, 'status'>,
  error: unknown,
): void => {
  if (hungUp.aborted) {
    settleRun(service, pool, kind, { ...run, status: 'cancelled' });
    return;
  }
  const problem =
    error instanceof Problem ? error : new Problem(500, 'SERVER_ERROR', 'The server failed at this run.');
  service.db.transaction(() => {
    settleRun(service, pool, kind, { ...run, status: 'failed', errorType: problem.code });
    noteAiError(service, pool.accountId, problem);
  });
};
