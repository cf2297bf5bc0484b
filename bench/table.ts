import type { Figure } from './figure.ts';

const rounded = (value: number): string => {
  if (!Number.isFinite(value)) return String(value);
  if (Math.abs(value) >= 100) return String(Math.round(value));
  return String(Number(value.toPrecision(3)));
};

const verdict = ({ ok }: Figure): string => {
  if (ok === undefined) return '';
  return ok ? 'holds' : 'MISSED';
};

/** Lines of the one table that all benches share; a title stands above each bench's figures. */
export const table = (results: Map<string, Figure[]>): string[] => {
  const cells = [...results].map(
    ([title, figures]) =>
      [
        title,
        figures.map((figure) => [
          `  ${figure.name}`,
          `${rounded(figure.value)} ${figure.unit}`,
          figure.goal ? `${figure.goal} ${figure.unit}` : '',
          verdict(figure),
        ]),
      ] as const,
  );
  const rows = cells.flatMap(([, lines]) => lines);
  const width = (column: number) => Math.max(0, ...rows.map((row) => row[column]!.length));
  const [names, values, goals] = [width(0), width(1), width(2)];
  return cells.flatMap(([title, lines]) => [
    title,
    ...lines.map(([name, value, goal, ok]) =>
      `${name!.padEnd(names)}  ${value!.padStart(values)}  ${goal!.padStart(goals)}  ${ok}`.trimEnd(),
    ),
  ]);
};
