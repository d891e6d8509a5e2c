import { globSync } from 'node:fs';
import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import { areaMethods, REPOSITORY_CONTRACT, type AreaName } from './repositoryContract.ts';

/** An area that is fetched late has its methods from the contract: ask the module itself. */
const modules = globSync('src/lib/data/**/*.ts').filter(
  (path) => !/\.test\.|\/(sqlite|schema|journal|live)\//.test(path),
);

const methodsByMaker = async () => {
  const makers = new Map<string, (...parameters: unknown[]) => object>();
  for (const path of modules) {
    for (const [name, member] of Object.entries(await import(resolve(path)))) {
      const area = /^make(\w+)Area$/.exec(name)?.[1];
      if (area) makers.set(area[0].toLowerCase() + area.slice(1), member as never);
    }
  }
  return makers;
};

test('the journal has every area of the contract, with all its methods and no others', async () => {
  const { areas } = await openJournal();
  const expected = Object.keys(REPOSITORY_CONTRACT);
  expect(Object.keys(areas).sort()).toEqual(expected.sort());

  const makers = await methodsByMaker();
  for (const name of expected as AreaName[]) {
    const make = makers.get(name);
    if (!make) throw new Error(`no module makes the area ${name}`);
    // Nothing is called, so anything will do as a database.
    const methods = Object.keys(make({}, {}, {}, {}, {}));
    expect([name, ...methods.sort()]).toEqual([name, ...areaMethods(name).sort()]);
  }
}, 30_000);
