/**
 * The rows of a table, made by hand: years of doses have tens of thousands of cells, most of them
 * only for the printer, and a component for each would hold up the screen for seconds.
 */
import { NOTHING, type Cell, type DossierTable } from './blocks.ts';

const ROWS_ON_SCREEN = 12;

export const countHiddenRows = ({ rows }: Pick<DossierTable, 'rows'>) =>
  Math.max(0, rows.length - ROWS_ON_SCREEN);

export const drawRows = ({ columns, rows }: DossierTable): HTMLTableRowElement[] =>
  rows.map((cells, row) => {
    const look = row >= ROWS_ON_SCREEN ? 'dossier-row-overflow' : '';
    return make('tr', look, ...cells.map((cell, column) => drawCell(cell, columns[column])));
  });

const isEmpty = ({ text, more, note, lines = [] }: Cell) =>
  text === NOTHING && !more && !note && lines.length === 0;

const drawCell = (cell: Cell, column: DossierTable['columns'][number]) => {
  const look = [
    isEmpty(cell) && 'is-nothing',
    column.wide && 'dossier-cell-wide',
    column.whole && 'is-whole',
    column.figures && 'has-figures',
  ];
  const drawn = make('td', look.filter(Boolean).join(' '), ...drawMain(cell));
  drawn.dataset.label = column.label;
  if (column.atLeast) drawn.style.setProperty('--at-least', column.atLeast);
  if (cell.more) drawn.append(' ', ...markLongWords(cell.more));
  if (cell.note) drawn.append(' ', drawNote(cell.note));
  for (const line of cell.lines ?? [])
    drawn.append(make('small', 'muted line', ...drawWords(line)));
  return drawn;
};

const DOT = '· ';

const drawNote = (note: string) =>
  note.startsWith(DOT)
    ? make(
        'small',
        'muted apart',
        make('span', 'dot', DOT),
        ...markLongWords(note.slice(DOT.length)),
      )
    : make('small', 'muted', ...markLongWords(note));

const drawMain = (cell: Cell) => {
  const words = drawWords(cell);
  if (cell.badge) return [make('span', 'badge', ...words)];
  if (!cell.href) return words;
  const link = make('a', '', ...words);
  link.href = cell.href;
  return [link];
};

const drawWords = ({ text = '', strong, struck }: Cell) => {
  const words = markLongWords(text);
  if (struck) return [make('s', '', ...words)];
  return strong ? [make('strong', '', ...words)] : words;
};

/** Longer than words are. Only that may be cut in two, so that its table fits on the paper. */
const LONG_WORD = /([^\s-]{18,})/;

const markLongWords = (text: string) =>
  text.split(LONG_WORD).map((part, index) => (index % 2 === 1 ? make('span', 'long', part) : part));

const make = <Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  look: string,
  ...content: (Node | string)[]
): HTMLElementTagNameMap[Tag] => {
  const made = document.createElement(tag);
  if (look) made.className = look;
  made.append(...content);
  return made;
};
