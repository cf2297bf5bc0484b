/** The service keeps no texts. This finds the text of a run among the results that are kept on this computer. */

import { timeOfUsage, type UsageRow } from '#renderer/dashboard/data/usageRows.ts';
import type { ResultHistoryEntry } from '#shared/records.ts';
import { modelTierKey, SMALLEST_CREDIT, totalCredits } from './usageDisplay.ts';

const WITHIN_MS = 5 * 60_000;
/** The service keeps no more of a prompt. */
const PROMPT_LENGTH = 300;

const promptOf = (text: string | null | undefined) => (text ?? '').trim().slice(0, PROMPT_LENGTH);

/** Whether two texts differ. An empty one tells nothing. */
const differ = (first: string, second: string) => first !== '' && second !== '' && first !== second;

const couldBe = (row: UsageRow, entry: ResultHistoryEntry): boolean => {
  if (entry.featureType !== row.feature_type) return false;
  const [paid, told] = [totalCredits(row), entry.credits ?? 0];
  if (paid && told && Math.abs(paid - told) >= SMALLEST_CREDIT) return false;
  if (differ(promptOf(row.command_text), promptOf(entry.commandText))) return false;
  return !differ(modelTierKey(row.transcription_model), modelTierKey(entry.model));
};

/** By the run's id. The nearest in time find each other first, and nobody is found twice. */
export const assignLocalResults = (
  rows: UsageRow[],
  entries: ResultHistoryEntry[],
): Map<string, ResultHistoryEntry> => {
  // Worked out once: there can be thousands of rows.
  const timed = entries.map((entry) => ({ entry, time: Date.parse(entry.createdAt) }));
  const pairs = rows.flatMap((row) => {
    const rowTime = timeOfUsage(row);
    const id = String(row.id);
    return timed.flatMap(({ entry, time }) => {
      if (entry.usageId) return String(entry.usageId) === id ? [{ id, entry, distance: 0 }] : [];
      const distance = Math.abs(rowTime - time);
      return distance <= WITHIN_MS && couldBe(row, entry) ? [{ id, entry, distance }] : [];
    });
  });
  const found = new Map<string, ResultHistoryEntry>();
  const taken = new Set<ResultHistoryEntry>();
  // Sorting keeps the order of equals: the first row and the first entry go first.
  for (const { id, entry } of pairs.toSorted((a, b) => a.distance - b.distance)) {
    if (found.has(id) || taken.has(entry)) continue;
    found.set(id, entry);
    taken.add(entry);
  }
  return found;
};
