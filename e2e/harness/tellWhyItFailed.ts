/** What the program showed and printed when a test failed: on another machine nobody can look at its windows. */
import { afterEach, TestRunner } from 'vitest';
import { type Program, running, stopping } from './program.ts';

const LOG_LINES = 30;

const tell = async (program: Program): Promise<void> => {
  const result = TestRunner.getCurrentTest()?.result;
  const [error] = result?.errors ?? [];
  if (result?.state !== 'fail' || !error) return;
  const log = program.log().trimEnd().split('\n').slice(-LOG_LINES).join('\n');
  // With the message it stands in the summary, where it is looked for.
  error.message += `\n\n${await program.describePages()}\n\n${log}`;
};

stopping.tell = tell;
// The hooks of the test itself come first, and may have stopped it.
afterEach(async () => {
  for (const program of running) await tell(program);
});
