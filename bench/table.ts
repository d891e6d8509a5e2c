/** Prints what was measured, beside what the bare engine took for the same work in the same run. */

export interface Measurement {
  readonly name: string;
  readonly ms?: number;
  /** What the bare engine took for the same work. */
  readonly bareMs?: number;
  /** A figure that no engine can be put beside. */
  readonly value?: string;
}

const inMs = (value?: number) =>
  value === undefined ? '–' : `${value.toFixed(value < 10 ? 2 : 0)} ms`;

export const printTable = (rows: readonly Measurement[]) => {
  const header = ['measured', 'took', 'bare engine', 'ratio'];
  const cells = rows.map(({ name, ms, bareMs, value }) => [
    name,
    value ?? inMs(ms),
    inMs(bareMs),
    ms && bareMs ? (ms / bareMs).toFixed(2) : '–',
  ]);
  const widths = header.map((title, column) =>
    Math.max(title.length, ...cells.map((row) => row[column].length)),
  );
  const line = (row: readonly string[]) =>
    row.map((cell, column) => cell.padEnd(widths[column])).join('  ');
  console.log([line(header), widths.map((width) => '-'.repeat(width)).join('  ')].join('\n'));
  cells.forEach((row) => console.log(line(row)));
};
