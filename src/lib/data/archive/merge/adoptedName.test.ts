import { expect, test } from 'vitest';
import { openDevice, packBackup, type Device } from '../../../../../test/devices.ts';
import { openPreferenceStore } from '../../prefs/preferenceStore.ts';

const openNamed = async (name: string, nameAdoptedAt: number | null) => {
  const device = await openDevice();
  const store = await openPreferenceStore(device.db);
  await store.set('name', name);
  await store.set('nameAdoptedAt', nameAdoptedAt);
  return device;
};
const nameOn = async ({ db }: Device) => (await openPreferenceStore(db)).get('name');

const send = async (from: Device, to: Device) => {
  const backup = await packBackup(from);
  const preferences = { ...(await openPreferenceStore(from.db)).all() };
  await to.areas.archive.merge({ journal: backup.journal(), files: backup.files(), preferences });
};

test.each([
  ['the later one travels first', [0, 1, 2, 0, 1]],
  ['the earlier one travels first', [1, 0, 2, 1, 0]],
  ['both go by way of a device that has adopted none', [1, 2, 0, 2, 1]],
])('the name that was adopted last holds on all devices: %s', async (_, way) => {
  const devices = [
    await openNamed('Ewa', 2),
    await openNamed('Ola', 1),
    await openNamed('Jan', null),
  ];
  for (const [step, from] of way.slice(0, -1).entries()) {
    await send(devices[from], devices[way[step + 1]]);
  }
  expect(await Promise.all(devices.map(nameOn))).toEqual(['Ewa', 'Ewa', 'Ewa']);
});

test('a restored backup brings its own name, and an old one spreads to no other device', async () => {
  const [phone, laptop] = [await openNamed('Ewa', 2), await openNamed('Ola', 1)];
  const backup = await packBackup(phone);
  const old = { journal: backup.journal(), files: backup.files(), preferences: { name: 'Jan' } };
  await phone.areas.archive.replace(old);
  expect(await nameOn(phone)).toBe('Jan');
  await send(phone, laptop);
  expect(await nameOn(laptop)).toBe('Ola');
  await send(laptop, phone);
  expect(await nameOn(phone)).toBe('Ola');
});
