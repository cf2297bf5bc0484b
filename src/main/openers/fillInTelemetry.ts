/** Tells whether the fill-in window really came up, and how it was left. */
import type { ReplacementWindowRequest } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';

export const REQUEST_TIMEOUT_MS = 4000;

export type ReplacementSource = 'inline' | 'picker' | 'quick_access' | 'preview' | 'hotkey';
type How = 'superseded' | 'submit' | 'blur' | 'window_close';

export const replacementSourceOf = (request: Partial<ReplacementWindowRequest>): ReplacementSource => {
  if (request.fromInlineTyping) return 'inline';
  if (request.fromMultipleResourcesWindow) return 'picker';
  if (request.quickAccess) return 'quick_access';
  return request.previewWindowAccess ? 'preview' : 'hotkey';
};

interface OpenWindow {
  source: ReplacementSource;
  varCount: number;
  openedAt: number;
  requestMs: number | null;
  shownSent: boolean;
}

interface Needs {
  emit(event: string, props: Record<string, unknown>): void;
  now?(): number;
}

export const createReplacementTelemetry = ({ emit: send, now = Date.now }: Needs) => {
  const timers = timerBag();
  let requestedAt: number | null = null;
  let open: OpenWindow | null = null;

  const emit = (event: string, props: Record<string, unknown>) => {
    try {
      send(event, props);
    } catch {
      // Telemetry never breaks its caller.
    }
  };

  const closed = (how: How) => {
    if (!open) return;
    const { source, varCount, openedAt, shownSent } = open;
    open = null;
    emit('replacement_window_closed', {
      source,
      var_count: varCount,
      how,
      open_ms: Math.max(0, now() - openedAt),
      closed_before_check: !shownSent,
    });
  };

  return {
    requested(source: ReplacementSource) {
      requestedAt = now();
      timers.after('request', REQUEST_TIMEOUT_MS, () => {
        requestedAt = null;
        emit('replacement_window_not_opened', {
          source,
          reason: 'request_never_arrived',
          waited_ms: REQUEST_TIMEOUT_MS,
        });
      });
    },
    arrived: () => timers.stop('request'),
    failed(source: ReplacementSource, reason: string) {
      timers.stop('request');
      requestedAt = null;
      emit('replacement_window_not_opened', { source, reason });
    },
    opened(source: ReplacementSource, varCount: number) {
      closed('superseded');
      const openedAt = now();
      const requestMs = requestedAt === null ? null : openedAt - requestedAt;
      open = { source, varCount, openedAt, requestMs, shownSent: false };
      requestedAt = null;
    },
    shown(state: { visible: boolean; focused: boolean; minimized: boolean }) {
      if (!open || open.shownSent) return;
      open.shownSent = true;
      const { source, varCount, requestMs } = open;
      emit('replacement_window_shown', { source, var_count: varCount, ...state, request_ms: requestMs });
    },
    closed,
  };
};
