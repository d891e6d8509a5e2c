/** What the printed pages are made of: tables, each with its heading and a note below. */
import { formatDayShort } from '#lib/kit/format/days.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

export interface Cell {
  readonly text?: string;
  readonly strong?: boolean;
  readonly href?: string;
  readonly badge?: boolean;
  readonly struck?: boolean;
  readonly more?: string | null;
  /** Smaller, behind the text. A dot that sets it apart goes where the note has a line of its own. */
  readonly note?: string | null;
  /** Small lines below. */
  readonly lines?: readonly Pick<Cell, 'text' | 'struck'>[];
}

export interface Column<Row> {
  readonly label: string;
  /** Takes the room of two where rows are stacked. */
  readonly wide?: boolean;
  /** Stays in one line. */
  readonly whole?: boolean;
  /** Holds amounts or dates: cut in two, 100.25 mg would read as 5 mg. */
  readonly figures?: boolean;
  /** How narrow it may become on paper. */
  readonly atLeast?: string;
  readonly cell: (row: Row) => string | Cell;
}

export interface DossierTable {
  readonly label: string;
  readonly columns: readonly Omit<Column<never>, 'cell'>[];
  readonly rows: readonly (readonly Cell[])[];
}

export interface Block {
  readonly heading?: string;
  /** By which the block is found. */
  readonly attributes?: Readonly<Record<string, string>>;
  readonly table?: DossierTable;
  readonly footnote?: string | false;
  /** In place of a table without rows. */
  readonly empty?: string;
}

export const makeTable = <Row>(
  label: string,
  rows: readonly Row[],
  columns: readonly Column<Row>[],
): DossierTable => ({
  label,
  columns,
  rows: rows.map((row) =>
    columns.map(({ cell }) => {
      const content = cell(row);
      return typeof content === 'string' ? { text: content } : content;
    }),
  ),
});

export const NOTHING = '—';

const NO_BREAK = '\u00a0';

/** A date or an amount that is cut in two is hard to read in a narrow column. */
export const inOneLine = (text: string): string => text.replaceAll(/\s/g, NO_BREAK);

export const shortDay = (day: EpochDay): string => inOneLine(formatDayShort(day));

export const dayColumn = <Row>(label: string, dayOf: (row: Row) => EpochDay): Column<Row> => ({
  label,
  whole: true,
  cell: (row) => shortDay(dayOf(row)),
});
