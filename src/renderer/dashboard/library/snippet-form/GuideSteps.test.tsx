// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { GuideSteps } from './GuideSteps.tsx';
import { snippetErrors } from './snippetErrors.ts';

afterEach(cleanup);

const empty = { type: 'text', values: { text: '<p></p>', code: '', terminal: '' } } as const;
const written = { ...empty, values: { ...empty.values, text: '<p>Hello</p>' } };

test.for([
  ['the text first', empty, '', '', 'Enter the text of the snippet.'],
  [
    'then its abbreviation',
    written,
    '',
    '',
    'Does the text read well? Give it an abbreviation, then press Create.',
  ],
  ['its name, if that is missing still', written, 'hi', '', 'Snippet Name required'],
  ['and the button', written, 'hi', 'Greeting', 'Your snippet is ready. Press Create.'],
] as const)('%s', ([, content, key, name, next]) => {
  const errors = snippetErrors({ ...content, key, name, prefix: ';', team: undefined });
  render(<GuideSteps errors={errors} create="Create" />);
  expect(screen.getByRole('status').textContent).toBe(`Step 2 of 3${next}`);
});
