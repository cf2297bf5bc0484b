import type { Resource, SyncedRow } from '#shared/records.ts';

/** The columns of the table `resources`, in its order. */
export const RESOURCE_COLUMNS = [
  'id',
  'user_id',
  'team_id',
  'company_id',
  'key',
  'name',
  'value',
  'type',
  'team_name',
  'theme',
  'language',
  'tab_size',
  'terminal_type',
  'prefix',
  'aliases',
  'variable_choices',
  'updated_at',
  'created_at',
] as const;

export type ResourceColumn = (typeof RESOURCE_COLUMNS)[number];
type Stored = string | number | null;
export type ResourceRow = Record<ResourceColumn, Stored>;

/** The first one that is there. Only texts and numbers can be stored; an odd field must not stop a sync. */
const stored = (value: unknown, otherSpelling?: unknown): Stored => {
  const found = value ?? otherSpelling;
  return typeof found === 'string' || typeof found === 'number' ? found : null;
};

const text = (value: unknown, otherSpelling?: unknown): string | null => {
  const found = stored(value, otherSpelling);
  return found === null ? null : String(found);
};

/** As the database keeps it, so that an unchanged row is recognised. */
const integer = (value: unknown, otherSpelling?: unknown): Stored => {
  const found = stored(value, otherSpelling);
  return typeof found === 'string' && /^-?\d{1,15}$/.test(found) ? Number(found) : found;
};

const listJson = (value: unknown): string | null =>
  Array.isArray(value) && value.length > 0 ? JSON.stringify(value) : null;

const aliasesJson = (value: unknown): string | null =>
  typeof value === 'string' && value.trim() ? value : listJson(value);

/** Takes either spelling of a field's name. Throws when the row has no id: SQLite would make one up. */
export const resourceToRow = (input: SyncedRow): ResourceRow => {
  const id = Number(input.id ?? Number.NaN);
  if (!Number.isSafeInteger(id)) throw new TypeError(`[resourceCache] a snippet has the id ${input.id}`);
  return {
    id,
    user_id: integer(input.user_id, input.userId),
    team_id: integer(input.team_id, input.teamId),
    company_id: integer(input.company_id, input.companyId),
    key: text(input.key) ?? '',
    name: text(input.name),
    value: text(input.value),
    type: text(input.type),
    team_name: text(input.teamName, input.team_name),
    theme: text(input.theme),
    language: text(input.language),
    tab_size: integer(input.tabSize, input.tab_size),
    terminal_type: text(input.terminal_type, input.terminalType),
    prefix: typeof input.prefix === 'string' && input.prefix ? input.prefix : null,
    aliases: aliasesJson(input.aliases),
    variable_choices: listJson(input.variableChoices),
    updated_at: text(input.updatedAt, input.updated_at),
    created_at: text(input.createdAt, input.created_at),
  };
};

const parsedList = <T>(json: Stored | undefined): T[] | null => {
  if (typeof json !== 'string') return null;
  try {
    const list: unknown = JSON.parse(json);
    return Array.isArray(list) ? list : null;
  } catch {
    return null;
  }
};

export const rowToResource = (row: ResourceRow): Resource => {
  const choices = parsedList<NonNullable<Resource['variableChoices']>[number]>(row.variable_choices);
  return {
    id: row.id as number,
    key: row.key as string,
    name: (row.name as string | null) ?? '',
    value: (row.value as string | null) ?? '',
    type: (row.type as string | null) ?? '',
    userId: row.user_id as number | null,
    teamId: row.team_id as number | null,
    companyId: row.company_id as number | null,
    teamName: row.team_name as string | null,
    theme: row.theme as string | null,
    language: row.language as string | null,
    tabSize: row.tab_size as number | null,
    terminalType: row.terminal_type as string | null,
    prefix: row.prefix as string | null,
    aliases: parsedList<string>(row.aliases),
    variableChoices: choices?.length ? choices : null,
    updatedAt: (row.updated_at as string | null) ?? '',
    createdAt: (row.created_at as string | null) ?? '',
  };
};
