import type { PageNotice } from './pageNotices.ts';
import type { Card } from './watchCard.ts';

/** Between a page's preload and the main process. */
export type FromPage =
  | { kind: 'send'; name: string; args: unknown[] }
  | { kind: 'invoke'; id: number; name: string; args: unknown[] }
  | { kind: 'theme'; dark: boolean }
  | { kind: 'card'; card?: Card }
  | { kind: 'chord'; chord: string }
  /** Without one it is taken back. */
  | { kind: 'desktopNotice'; id: number; notice?: PageNotice };

export type ToPage =
  | { kind: 'notice'; name: string; args: unknown[] }
  | { kind: 'answer'; id: number; value?: unknown; error?: string };
