export type TelemetryProps = Record<string, unknown>;
type Emit = (event: string, props: TelemetryProps) => void;

export const MAIN_TELEMETRY_QUEUE_CAP = 50;

/** Events raised before anybody listens; the oldest go first when there are too many. */
export const createMainTelemetryQueue = (capacity = MAIN_TELEMETRY_QUEUE_CAP) => {
  let entries: { event: string; props: TelemetryProps; at: number }[] = [];
  let dropped = 0;

  return {
    enqueue(event: string, props: TelemetryProps = {}, at = Date.now()) {
      entries.push({ event, props, at });
      while (entries.length > capacity) {
        entries.shift();
        dropped += 1;
      }
    },
    /** Answers how many entries there were. */
    flush(send: Emit, now = Date.now()): number {
      const waiting = entries;
      entries = [];
      for (const { event, props, at } of waiting) {
        try {
          send(event, { ...props, queuedMs: Math.max(0, now - at) });
        } catch {
          // Telemetry never breaks its caller.
        }
      }
      return waiting.length;
    },
    size: () => entries.length,
    droppedCount: () => dropped,
  };
};
