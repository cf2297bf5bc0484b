// Measures one file in a process of its own, so that no bench slows or breaks the next one.
import type { Bench } from './figure.ts';

const { bench } = (await import(process.argv[2]!)) as { bench: Bench };
const figures = await bench();
process.send!(figures, () => process.exit());
