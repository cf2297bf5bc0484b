// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { AnswerView } from './AnswerView.tsx';

const answer = { role: 'assistant', status: 'done', id: 1, content: 'x', type: 'terminal' } as const;
const Applied = () => {
  const [applied, setApplied] = useState(false);
  const actions = { onShowDiff: () => {}, onCopy: () => {}, onRetry: () => {} };
  return (
    <AnswerView
      answer={{ ...answer, truncated: false, used: null, left: null }}
      context={{ type: 'terminal' }}
      applied={applied}
      busy={false}
      onApply={() => setApplied(true)}
      onRevert={() => setApplied(false)}
      {...actions}
    />
  );
};

test('an applied answer is reverted by the next key press, but not by the second half of a double click', () => {
  render(<Applied />);
  const apply = screen.getByRole('button', { name: 'Apply' });
  apply.focus();
  fireEvent.click(apply, { detail: 1 });
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Revert' }));
  fireEvent.click(document.activeElement!, { detail: 2 });
  screen.getByRole('button', { name: 'Revert' });
  fireEvent.click(document.activeElement!, { detail: 0 });
  screen.getByRole('button', { name: 'Apply' });
});
