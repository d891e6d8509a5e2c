/** Prints what was measured, beside what the bare engine took for the same work in the same run. */

export interface Measurement {
  readonly name: string;
  readonly ms?: number;
  /** What the engine alone took for the same statements. */
  readonly bareMs?: number;
  readonly limitMs?: number;
  /** The longest time for which the page could not answer; 0 where none was worth noting. */
  readonly longestTaskMs?: number;
  /** How much more memory the page took meanwhile. */
  readonly grownByMB?: number;
  readonly grownByLimitMB?: number;
  /** A figure that no engine can be put beside. */
  readonly value?: string;
}

export const median = (values: readonly number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

const inMs = (value?: number) =>
  value === undefined ? '' : `${value.toFixed(value < 10 ? 2 : 0)} ms`;

const columns: Record<string, (row: Measurement) => string> = {
  took: ({ ms, value }) => value ?? inMs(ms),
  'bare engine': ({ bareMs }) => inMs(bareMs),
  ratio: ({ ms, bareMs }) => (ms && bareMs ? (ms / bareMs).toFixed(2) : ''),
  limit: ({ longestTaskMs = 0, ms = longestTaskMs, limitMs }) =>
    limitMs === undefined ? '' : `${inMs(limitMs)}${ms > limitMs ? ', EXCEEDED' : ''}`,
  'longest task': ({ longestTaskMs }) =>
    longestTaskMs === 0 ? 'under 50 ms' : inMs(longestTaskMs),
  'page memory': ({ grownByMB, grownByLimitMB = Infinity }) =>
    grownByMB === undefined
      ? ''
      : `+${grownByMB.toFixed(0)} MB${grownByMB > grownByLimitMB ? ', EXCEEDED' : ''}`,
};

export const printTable = (title: string, rows: readonly Measurement[]) => {
  const used = Object.entries(columns).filter(([, text]) => rows.some((row) => text(row)));
  const lines = [
    [title, ...used.map(([name]) => name)],
    ...rows.map((row) => [row.name, ...used.map(([, text]) => text(row))]),
  ];
  const widths = lines[0].map((_, column) => Math.max(...lines.map((line) => line[column].length)));
  const print = (line: readonly string[]) =>
    console.log(
      line
        .map((cell, column) => cell.padEnd(widths[column]))
        .join('  ')
        .trimEnd(),
    );
  print(lines[0]);
  print(widths.map((width) => '-'.repeat(width)));
  lines.slice(1).forEach(print);
  console.log();
};
