import type { SettingsStore } from '#main/settingsStore.ts';
import type { ExecutedResourceEntry, Id } from '#shared/records.ts';

type Answers = Record<string, ExecutedResourceEntry>;

/** "userId.key" in its two parts; the key may hold further dots. */
const parted = (trigger: string): [userId: string, key: string] => {
  const dot = trigger.indexOf('.');
  return dot < 0 ? [trigger, ''] : [trigger.slice(0, dot), trigger.slice(dot + 1)];
};

/** The server's last answer for each trigger of a user, kept in the settings under the user's id. */
export const executedAnswersIn = (settings: SettingsStore) => {
  const answersOf = (userId: string): Answers | null => {
    const answers = settings.get<Answers>(userId);
    return answers && typeof answers === 'object' && !Array.isArray(answers) ? answers : null;
  };

  return {
    find(trigger: string): ExecutedResourceEntry | null {
      const [userId, key] = parted(trigger);
      const answers = trigger.includes('.') ? answersOf(userId) : null;
      if (!answers) return settings.get<ExecutedResourceEntry>(trigger) ?? null;
      // A trigger may be "constructor": only what was stored counts.
      return Object.hasOwn(answers, key) ? answers[key]! : null;
    },

    remember(userId: Id, key: string, answer: ExecutedResourceEntry): void {
      settings.set(String(userId), { ...answersOf(String(userId)), [key]: answer });
    },

    forget(trigger: string): void {
      const [userId, key] = parted(trigger);
      const answers = answersOf(userId);
      if (!answers || !Object.hasOwn(answers, key)) return;
      settings.set(userId, Object.fromEntries(Object.entries(answers).filter(([name]) => name !== key)));
    },

    forgetUser(userId: Id): void {
      if (settings.get(String(userId)) !== undefined) settings.set(String(userId), undefined);
    },
  };
};

export type ExecutedAnswers = ReturnType<typeof executedAnswersIn>;
