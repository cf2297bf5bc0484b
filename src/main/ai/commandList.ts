/** The signed-in user's AI commands, as the main process runs them. */
import type { AICommand, Id } from '#shared/records.ts';

const MAX_COMMANDS = 500;
/** A list that was on its way when a command was saved still holds the old one. */
const UPSERT_HOLDS_MS = 5000;

type ServerCommand = Partial<AICommand> & {
  keybind?: string | null;
  userId?: Id;
  invokingImmediately?: boolean;
  model_tier?: string;
};

const idOf = (command: unknown): string => String((command as AICommand | null)?.id ?? '');

/** Records come from a page, and older ones use other names for some fields. */
const normaliseCommand = (record: ServerCommand): AICommand => {
  const keybinds = Array.isArray(record.keybinds) ? record.keybinds : [record.keybind ?? ''];
  return {
    id: record.id!,
    name: record.name || record.command || '',
    keybinds: keybinds.filter(Boolean).map(String),
    command: String(record.command ?? ''),
    user_id: (record.user_id ?? record.userId)!,
    invokingImediately: record.invokingImediately === true || record.invokingImmediately === true,
    billingType: record.billingType === 'company' ? 'company' : 'user',
    modelTier: (record.modelTier ?? record.model_tier) === 'balanced' ? 'balanced' : 'rapid',
  };
};

export const createCommandList = (now: () => number = Date.now) => {
  let commands: AICommand[] = [];
  const upserts = new Map<string, number>();

  const isFresh = (id: string) => now() - (upserts.get(id) ?? Number.NEGATIVE_INFINITY) < UPSERT_HOLDS_MS;

  return {
    all: (): readonly AICommand[] => commands,
    byId: (id: Id) => commands.find((command) => idOf(command) === String(id)),

    replace(list: unknown): void {
      if (!Array.isArray(list)) return;
      const held = new Map(commands.map((command) => [idOf(command), command]));
      commands = list
        .filter((command) => idOf(command))
        .map((command) => (isFresh(idOf(command)) && held.get(idOf(command))) || normaliseCommand(command))
        .slice(0, MAX_COMMANDS);
    },

    upsert(record: unknown): void {
      const id = idOf(record);
      if (!id) return;
      const command = normaliseCommand(record as ServerCommand);
      const isKnown = commands.some((held) => idOf(held) === id);
      commands = isKnown
        ? commands.map((held) => (idOf(held) === id ? command : held))
        : [...commands, command];
      upserts.set(id, now());
    },

    remove(id: Id): void {
      commands = commands.filter((command) => idOf(command) !== String(id));
    },

    clear(): void {
      commands = [];
      upserts.clear();
    },
  };
};

export type CommandList = ReturnType<typeof createCommandList>;
