import { type ReactNode, useState } from 'react';
import { ConfirmDialog } from './ConfirmDialog.tsx';

/** Stands before a question about something that is gone afterwards. */
export const STOP_SIGN = '\u26d4\ufe0f';

interface Question {
  title: string;
  content?: string;
  /** What "Yes" does. Without an answer of the service nothing follows. */
  run(): Promise<unknown>;
  after?(): void;
  /** Also after a failure: the service may have done it, and only its answer got lost. */
  reload?(): unknown;
}

/** One dialog for all that a screen asks before it acts: `ask` shows it, and the screen draws `dialog`. */
export const useConfirm = (): [ask: (question: Question) => void, dialog: ReactNode] => {
  const [question, setQuestion] = useState<Question | null>(null);
  const [open, setOpen] = useState(false);
  const ask = (next: Question) => {
    setQuestion(next);
    setOpen(true);
  };
  return [
    ask,
    question && (
      <ConfirmDialog
        open={open}
        onClose={() => setOpen(false)}
        title={question.title}
        {...(question.content && { content: question.content })}
        execute={() => question.run().finally(() => question.reload?.())}
        callback={() => question.after?.()}
      />
    ),
  ];
};
