import type { KeyEchoes } from './keyEchoes.ts';
import { createKeySender, type KeySender } from './keySender.ts';

export interface RecordingKeySender extends KeySender {
  /** What was sent, such as "+leftControl +v -v -leftControl". */
  sent: string[];
  /** Makes the next sends fail, once each. */
  failures: Error[];
}

/** Presses nothing and remembers it; echoes work as with the real one. */
export const recordingKeySender = ({
  available = true,
  onSend = (_strokes: string) => {},
  echoes = undefined as KeyEchoes | undefined,
} = {}): RecordingKeySender => {
  const sent: string[] = [];
  const failures: Error[] = [];
  const sender = createKeySender(
    {
      isAvailable: () => available,
      send(strokes) {
        const failure = failures.shift();
        if (failure) throw failure;
        const line = strokes.map(({ key, pressed }) => `${pressed ? '+' : '-'}${key}`).join(' ');
        sent.push(line);
        onSend(line);
      },
    },
    echoes,
  );
  return Object.assign(sender, { sent, failures });
};
