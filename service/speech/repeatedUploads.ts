import { createHash } from 'node:crypto';

/** Windows send a recording again when its answer got lost on the way; no one speaks the same samples twice. */
const KEPT_MS = 120_000;

/** Answers a repeated recording as the first time, so that it is neither recognised nor charged again. */
export const createRepeatedUploads = <Answer>(keptMs = KEPT_MS) => {
  const answers = new Map<string, Answer>();
  return {
    /** In another language the same sound may be another text. */
    keyOf: (accountId: number, language: string | undefined, wav: Buffer) =>
      `${accountId} ${language} ${createHash('sha256').update(wav).digest('base64')}`,
    find: (key: string) => answers.get(key),
    keep(key: string, answer: Answer) {
      answers.set(key, answer);
      setTimeout(() => answers.delete(key), keptMs).unref();
    },
  };
};
