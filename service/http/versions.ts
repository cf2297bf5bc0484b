/**
 * Several computers may hold copies of one record. Different fields can be changed on each of them; the same one only
 * by who has seen what the other wrote.
 */
import { z } from 'zod';
import { Problem } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { readBody } from './readBody.ts';

export interface Versioned {
  updated_at: string;
  /** When each field was changed last, as JSON. */
  field_times: string;
}

type Times = Readonly<Record<string, string>>;

/** All fields that have no time of their own. */
const OTHERS = '*';

/** A change that was noted for no field may have been one of any. */
const timesOf = ({ updated_at, field_times }: Versioned): Times => {
  const times = JSON.parse(field_times) as Times;
  return Object.values(times).includes(updated_at) ? times : { [OTHERS]: updated_at };
};

const isSame = (one: unknown, other: unknown) =>
  JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

const changedMeanwhile = (current: object) =>
  new Problem(409, 'VERSION_CONFLICT', 'This was changed somewhere else in the meantime.', { current });

/** The version that the sender has read; programs that name none replace what they find. */
const seenBy = (body: unknown): number => {
  const { expectedUpdatedAt } = readBody(z.object({ expectedUpdatedAt: z.string().nullish() }), body);
  return expectedUpdatedAt ? Date.parse(expectedUpdatedAt) || 0 : Number.POSITIVE_INFINITY;
};

/** For what can't be taken back, such as a mail to everybody: nothing at all may be newer than the sender's copy. */
export const requireSeen = (body: unknown, { updated_at }: Versioned, current: object): void => {
  if (Date.parse(updated_at) > seenBy(body)) throw changedMeanwhile(current);
};

/** Whether the field was changed after that version. */
export const isChangedSince = (row: Versioned, name: string, version: number): boolean => {
  const times = timesOf(row);
  return Date.parse(times[name] ?? times[OTHERS] ?? '') > version;
};

interface Save {
  service: Service;
  /** As it was sent, with `expectedUpdatedAt`. */
  body: unknown;
  row: Versioned;
  /** The record as callers read it. */
  current: object;
  change: object;
}

/** Answers the columns to store beside the change, or refuses it. */
export const nextVersion = ({ service, body, row, current, change }: Save): Versioned => {
  const before = current as Record<string, unknown>;
  const times = timesOf(row);
  const changed = Object.entries(change)
    .filter(([name, value]) => !isSame(value, before[name]))
    .map(([name]) => name);
  const seen = seenBy(body);
  // An old backup was put back: beside the change would stand texts that its sender has long replaced.
  const isFromBackup = Number.isFinite(seen) && seen > Date.parse(row.updated_at);
  const isNewer = changed.some((name) => isChangedSince(row, name, seen));
  if (changed.length && (isFromBackup || isNewer)) throw changedMeanwhile(current);
  if (!changed.length) return { updated_at: row.updated_at, field_times: row.field_times };
  // Two saves within a millisecond are still two versions.
  const updated_at = timeText(Math.max(service.stamp(), Date.parse(row.updated_at) + 1));
  return {
    updated_at,
    field_times: JSON.stringify({
      ...times,
      ...Object.fromEntries(changed.map((name) => [name, updated_at])),
    }),
  };
};
