/** npm run sweep: types the demo on every keyboard layout and says where that fails. Layout ids narrow it down. */
import { sweepKeyboards } from '../harness/sweep.ts';

const words = process.argv.slice(2);
const mode = words.includes('--full') ? 'full' : 'expand';
const { report, folder } = await sweepKeyboards({
  mode,
  layouts: words.filter((word) => !word.startsWith('-')),
});

for (const { id, status, skipped, failDetail, checks } of report.layouts) {
  const details = Object.entries(checks)
    .filter(([, check]) => check.status === 'fail' || check.status === 'warn')
    .map(([name, { detail }]) => `${name}: ${detail}`);
  console.log([id.padEnd(9), status.padEnd(6), skipped ?? failDetail ?? details.join(' | ')].join(' '));
}
console.log(report.runStatus, JSON.stringify(report.summary), folder);
process.exit(report.runStatus === 'PASS' ? 0 : 1);
