import { pause } from '#shared/pause.ts';
import { logger } from '../log.ts';
import type { KeyName } from '../ports/keys.ts';
import type { ModifierState } from '../ports/osModifiers.ts';

const log = logger('pasteModifierGuard');

type Modifier = keyof ModifierState;

export const MAX_WAIT_MS = 250;
const POLL_MS = 8;

export const MODIFIER_KEYS: Record<Modifier, readonly KeyName[]> = {
  shiftKey: ['leftShift', 'rightShift'],
  altKey: ['leftAlt', 'rightAlt'],
  ctrlKey: ['leftControl', 'rightControl'],
  metaKey: ['leftCommand', 'rightCommand'],
};
const MODIFIERS = Object.keys(MODIFIER_KEYS) as Modifier[];

/** The held modifier that would make another shortcut of the paste chord. */
export const pasteChordBreakingModifier = (
  state: ModifierState | null,
  platform: NodeJS.Platform,
  chord?: ModifierState,
): Modifier | null => {
  if (!state) return null;
  if (chord) return MODIFIERS.find((modifier) => state[modifier] && !chord[modifier]) ?? null;
  if (state.shiftKey) return 'shiftKey';
  if (state.altKey) return 'altKey';
  if (platform === 'win32' && state.metaKey) return 'metaKey';
  if (platform === 'darwin' && state.ctrlKey) return 'ctrlKey';
  return null;
};

export interface PasteModifierWait {
  waitedMs: number;
  /** The modifier seen first. */
  held: Modifier | null;
  /** The modifier was still held at the limit. */
  sentAnyway: boolean;
}

export interface ModifierWaitOptions {
  /** Reads the keyboard's state from the operating system; null when it cannot be told. */
  read: () => ModifierState | null;
  platform?: NodeJS.Platform;
  now?: () => number;
  wait?: (ms: number) => Promise<unknown>;
  maxMs?: number;
  chordModifiers?: ModifierState;
}

/** Holds a paste chord back while the user still holds a key that would spoil it. Never fails, never blocks it. */
export const waitPasteModifiersClear = async ({
  read,
  platform = process.platform,
  now = () => performance.now(),
  wait = pause,
  maxMs = MAX_WAIT_MS,
  chordModifiers,
}: ModifierWaitOptions): Promise<PasteModifierWait> => {
  const clear: PasteModifierWait = { waitedMs: 0, held: null, sentAnyway: false };
  if (platform !== 'win32' && platform !== 'darwin') return clear;
  try {
    const heldNow = () => pasteChordBreakingModifier(read(), platform, chordModifiers);
    const held = heldNow();
    if (!held) return clear;
    const started = now();
    let still = true;
    while (still && now() - started < maxMs) {
      await wait(POLL_MS);
      still = heldNow() !== null;
    }
    const waitedMs = Math.round(now() - started);
    log.info(
      `paste chord waited ${waitedMs}ms for a held ${held}${still ? ' (still held — sent anyway)' : ''}`,
    );
    return { waitedMs, held, sentAnyway: still };
  } catch {
    return clear;
  }
};
