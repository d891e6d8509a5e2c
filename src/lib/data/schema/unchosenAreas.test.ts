/*
 * Plays through two devices, one used for long and one freshly set up, to see which hidden areas
 * survive a merge, a restore and a repeated clean-up. The openPair helper gives both tests the
 * same history, with an hour between its steps. The first test sends the untreated journal of the
 * new device, and the second runs takeBackUnchosen on it before sending. What counts is the time
 * of each choice, so the clock moves only when a test moves it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openDevice, send, type Device } from '../../../../test/devices.ts';
import { makeMemoryStorage } from '../../../../test/memoryStorage.ts';
import { todayEpochDay } from '../rules/epochDay.ts';
import { takeBackUnchosen } from './unchosenAreas.ts';

const HOUR = 60 * 60 * 1000;
const today = todayEpochDay();

beforeEach(() => {
  vi.stubGlobal('localStorage', makeMemoryStorage());
  // Only Date is faked: it stands still until setSystemTime, so writes of one step share a time,
  // while real timers keep running.
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** As earlier releases did it: at one moment, like choices. */
const skipEarlierSetup = async ({ areas, db }: Device) => {
  // Without this row removed, takeBackUnchosen would return at once.
  await db.run("DELETE FROM pref WHERE key = 'unchosenAreasTakenBack'");
  const leftOut = ['procedures', 'tryouts', 'letters', 'comfortItems', 'documents'];
  await areas.areaStates.setAreasHidden(leftOut, true);
  await areas.areaStates.setAreasHidden(['appointments', 'milestones', 'personalEffects'], false);
};

const hiddenOn = async ({ areas }: Device) => {
  const states = await areas.areaStates.getAreaStates();
  return Object.keys(states).filter((area) => states[area].hidden);
};

const writeLetter = ({ areas }: Device) =>
  areas.letters.addLetter({ text: 'Hello', epochDay: today, unlockEpochDay: today + 1 });

/**
 * Expected after a merge: the old device hid milestones and tryouts, the new one documents.
 * Procedures stay hidden as nothing speaks against it, and letters show because the old device
 * holds one.
 */
const chosen = ['documents', 'milestones', 'procedures', 'tryouts'];

/**
 * On the new device, four areas remain hidden at hour one and count as setup. Documents move to
 * hour two, alone at that time, and so count as chosen.
 */
const openPair = async () => {
  const [lasting, recent] = [await openDevice(), await openDevice()];
  await writeLetter(lasting);
  await lasting.areas.areaStates.setAreasHidden(['milestones', 'tryouts'], true);
  vi.setSystemTime(Date.now() + HOUR);
  await skipEarlierSetup(recent);
  vi.setSystemTime(Date.now() + HOUR);
  // One switch alone is a choice.
  await recent.areas.areaStates.setAreasHidden(['documents'], true);
  return { lasting, recent };
};

test('what the setup of an earlier release hid gives way to choices and records in its backup, too', async () => {
  const { lasting, recent } = await openPair();
  await send(recent, lasting);
  expect(await hiddenOn(lasting)).toEqual(chosen);
  const restored = await openDevice();
  await send(recent, restored, 'replace');
  // No letter came along in this backup, so letters stay hidden until one is written.
  expect(await hiddenOn(restored)).toEqual(['documents', 'letters', 'procedures', 'tryouts']);
  await writeLetter(restored);
  expect(await hiddenOn(restored)).not.toContain('letters');
});

test('what the setup of an earlier release hid gives way to choices and records, and later choices stay', async () => {
  const { lasting, recent } = await openPair();
  await takeBackUnchosen(recent.db);
  expect(await hiddenOn(recent)).toEqual(['documents', 'letters', 'procedures', 'tryouts']);
  await send(recent, lasting);
  await send(lasting, recent);
  expect(await hiddenOn(lasting)).toEqual(chosen);
  expect(await hiddenOn(recent)).toEqual(chosen);

  // A restored backup can give several choices the same time.
  await recent.areas.areaStates.setAreasHidden(['comfortItems', 'letters'], true);
  await takeBackUnchosen(recent.db);
  expect(await hiddenOn(recent)).toContain('comfortItems');
});
