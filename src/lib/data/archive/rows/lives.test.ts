/*
 * Checks on random data that decideLives comes to the same result from all rows as from only those
 * that findRelated names. Each run gives two devices their own rows and deletions, decides both
 * ways and compares.
 */
import { expect, test } from 'vitest';
import { makeRandom } from '../../../../../test/random.ts';
import { decideLives, findRelated, joinRows, nameOf, type KnownRow } from './lives.ts';

const OWNERS = new Map([
  ['list', undefined],
  ['record', 'list'],
  ['part', 'record'],
]);
/**
 * A map keeps its insertion order, so records come before their parts, as decideLives requires.
 */
const TABLES = [...OWNERS.keys()];
/** Some rows and deletions are dated ahead. */
const NOW = 13_000;
const IDS = ['a', 'b', 'c', 'd', 'e', 'f'];

test('rows that no deletion can concern change nothing about the others', () => {
  const { chance, between, pick } = makeRandom(11);
  let decided = 0;
  for (let run = 0; run < 2000; run += 1) {
    // Steps of 4000 make ties frequent and fall on both sides of the 5000 ms of one action: 4000
    // apart is within it, 8000 is not.
    const changedAt = () => between(0, 4) * 4000;
    // Drawn once for both devices, so a row has the same owner on each.
    const owners = new Map(TABLES.flatMap((table) => IDS.map((id) => [table + id, pick(IDS)])));
    const rowsOf = (table: string) =>
      IDS.filter(() => chance(0.7)).map((letter): KnownRow => {
        const id = table[0] + letter;
        const owner = OWNERS.get(table);
        // The owner may be absent: with 'c' drawn for part 'pa', this names 'rc' whether or not
        // that row exists.
        const record =
          owner && nameOf({ table: owner, id: owner[0] + owners.get(table + letter)! });
        return { id, changedAt: changedAt(), table, name: nameOf({ table, id }), record };
      });
    const devices = [0, 1].map(() => new Map(TABLES.map((table) => [table, rowsOf(table)])));
    const deletions = [0, 1].map(() =>
      [0, 1].map(() => {
        const table = pick(TABLES);
        return { table, id: table[0] + pick(IDS), deletedAt: changedAt() };
      }),
    );
    const decide = (isInQuestion: (row: KnownRow) => boolean) => {
      const [here, there] = devices.map((tables) =>
        TABLES.map((table) => tables.get(table)!.filter(isInQuestion)),
      );
      return decideLives(
        here.flatMap((rows, index) => joinRows(rows, there[index])),
        deletions.map((ofDevice) => new Map(ofDevice.map((one) => [nameOf(one), one.deletedAt]))),
        NOW,
      );
    };
    const all = decide(() => true);
    decided += all.gone.size + all.outlived.length;
    const related = findRelated(deletions.flat(), devices);
    expect(decide(({ name }) => related.has(name))).toEqual(all);
  }
  // Without enough deletions that take effect, the comparisons would hold trivially.
  expect(decided).toBeGreaterThan(2000);
});
