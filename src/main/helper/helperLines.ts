/** Puts the helper's output together again, line by line. */

const MAX_BUFFER = 65_536;

type Warn = (text: string, value?: unknown) => void;

/** Answers the function that takes each piece of output. What is no event is skipped with a warning. */
export const helperLines = (take: (event: Record<string, unknown>) => void, warn: Warn) => {
  let buffer = '';

  const takeLine = (line: string) => {
    let value: unknown;
    try {
      value = JSON.parse(line);
    } catch {
      warn('Invalid JSON from helper', line);
      return;
    }
    if (typeof value !== 'object' || value === null || Array.isArray(value)) {
      warn('Invalid message structure (not an object)');
    } else if (!('eventType' in value) || typeof value.eventType !== 'string') {
      warn('Invalid message (missing/invalid eventType)');
    } else take(value as Record<string, unknown>);
  };

  return (chunk: string): void => {
    buffer += chunk;
    if (buffer.length > MAX_BUFFER) {
      warn('Helper stdout buffer exceeded max — truncating to recover', {
        length: buffer.length,
        max: MAX_BUFFER,
      });
      buffer = buffer.slice(buffer.lastIndexOf('\n') + 1 || buffer.length);
    }
    const lines = buffer.split('\n');
    buffer = lines.pop()!;
    lines.forEach(takeLine);
  };
};
