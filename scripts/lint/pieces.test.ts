/*
 * Reads the table in `docs/pieces.md` and checks that each name in backticks occurs in the places
 * given beside it. Places are files or folders, and their text is searched as a whole, so a piece
 * counts as found wherever its name stands.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

const quoted = (cell: string) => [...cell.matchAll(/`([^`]+)`/g)].map(([, text]) => text);

/** What a place offers: the names of its files, and all that they say. */
const readPlace = (place: string) => {
  const path = /^(src|test)\//.test(place) ? place : `src/lib/${place}`;
  // A slash at the end marks a folder. Only the files directly in it are read, not those in
  // folders below.
  if (!path.endsWith('/')) return readFileSync(path, 'utf8');
  return readdirSync(path, { withFileTypes: true })
    .filter((file) => file.isFile())
    .map(({ name }) => `${name}\n${readFileSync(path + name, 'utf8')}`)
    .join('\n');
};

test('each piece that the documentation names stands where it says', () => {
  const rows = readFileSync('docs/pieces.md', 'utf8')
    .split('\n')
    .filter((line) => /^\| (?!to \.\.\.|---)/.test(line))
    .map((line) => line.split('|'));
  // The bar at the start of a line leaves an empty first cell, so the pieces stand in the third
  // and the places in the fourth.
  const lost = rows.flatMap(([, , pieces, places]) => {
    const offered = quoted(places).map(readPlace).join('\n');
    return quoted(pieces).filter((piece) => !offered.includes(piece));
  });
  // Without rows nothing could be lost, and the test would pass on a table whose form has changed.
  expect(rows.length).toBeGreaterThan(0);
  expect(lost).toEqual([]);
});
