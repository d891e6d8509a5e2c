/*
 * Packs small ZIP files in memory and reads them back through `openZip`. Some are well-formed in
 * different ways; others declare wrong sizes, are overwritten or cut, or exceed a limit. Faults in
 * the list of members throw as soon as the file is opened, while those of a single member only
 * reject when it is read.
 */
import { expect, test } from 'vitest';
import { makeZipFile } from '../../../../../../test/zipFile.ts';
import { isDaylioBackup } from '../backupPayload.ts';
import { openZip } from './zipReader.ts';

const textOf = (bytes?: Uint8Array) => new TextDecoder().decode(bytes);
const long = 'many words '.repeat(20_000);

test('members are read whole and from their beginning, however the file was packed', async () => {
  const members = [
    ['/a.txt', long],
    ['b/c.txt', 'short'],
  ] as const;
  // 65,535 bytes is the longest comment that the format allows, so the end record is found only at
  // the last step of the backward search.
  for (const options of [{}, { stored: true }, { zip64: true }, { comment: 'x'.repeat(65_535) }]) {
    const zip = openZip(await makeZipFile(members, options));
    expect(zip.names).toEqual(['a.txt', 'b/c.txt']);
    expect(textOf(await zip.read('a.txt'))).toBe(long);
    expect(textOf(await zip.readPrefix('a.txt', 12))).toBe('many words m');
    expect(textOf(await zip.readPrefix('b/c.txt', 12))).toBe('short');
    expect(await zip.read('none')).toBeUndefined();
  }
});

test('a member that holds more or less than it declares is damaged, and so is a cut one', async () => {
  // Reading asks for one byte more than declared: 10 yields 11, and 220,001 yields only 220,000.
  // Neither matches.
  for (const declaredSize of [10, long.length + 1]) {
    const zip = openZip(await makeZipFile([['a', long]], { declaredSize }));
    await expect(zip.read('a')).rejects.toThrow('another size');
  }
  const file = await makeZipFile([['a', long]]);
  const hurt = file.slice();
  hurt.fill(0xff, 40, 200);
  await expect(openZip(hurt).read('a')).rejects.toThrow('damaged');
  const unknown = openZip(await makeZipFile([['a', 'b']], { method: 12 }));
  await expect(unknown.readPrefix('a', 1)).rejects.toThrow('unknown compression type 12');
  // The first two are shorter than the end record's 22 bytes; the third cuts it off.
  for (const length of [0, 21, 300]) {
    expect(() => openZip(file.subarray(0, length))).toThrow('invalid ZIP end record');
  }
  // The end record is still there, but its offset counts from the old beginning and now points too
  // far.
  expect(() => openZip(file.subarray(100))).toThrow('truncated');
});

test('what would take too much memory is refused before it is unpacked', async () => {
  const huge = openZip(await makeZipFile([['a', 'b']], { declaredSize: 300 * 1024 ** 2 }));
  await expect(huge.read('a')).rejects.toMatchObject({ name: 'ImportTooLargeError' });

  const two = [
    ['a', 'four'],
    ['b', 'four'],
  ] as const;
  // With a budget of 7, the prefix already charges all 4 bytes of the first member, and reading it
  // whole adds nothing. The second would make 8.
  const zip = openZip(await makeZipFile(two), 7);
  await zip.readPrefix('a', 1);
  await zip.read('a');
  await expect(zip.read('b')).rejects.toMatchObject({ name: 'ImportTooLargeError' });

  const crowded = await makeZipFile(two);
  // The end record takes the last 22 bytes and holds the count at offset 10, hence 12 from the
  // end. One above the limit is refused before any member's record is looked at.
  new DataView(crowded.buffer).setUint16(crowded.length - 12, 20_001, true);
  expect(() => openZip(crowded)).toThrow('ZIP members');
  const twice = await makeZipFile([two[0], two[0]]);
  expect(() => openZip(twice)).toThrow('duplicate');
});

test('a backup is known by its member', async () => {
  expect(isDaylioBackup(await makeZipFile([['/backup.daylio', '']]))).toBe(true);
  expect(isDaylioBackup(await makeZipFile([['backup.txt', '']]))).toBe(false);
  expect(isDaylioBackup(new TextEncoder().encode('full_date,time,mood'))).toBe(false);
});
