/*
 * Checks how the age of a backup is counted and worded, when the reminder shows, and which
 * browsers count as a Safari without the installed app. The day counts run against a mocked clock
 * in several time zones, the rest on plain values. Zone and clock are shared by the whole process,
 * so they are reset after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { epochDayFromIsoDate, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import {
  backupFreshness,
  daysSinceBackup,
  describeLastBackup,
  shouldNudgeBackup,
} from './backupFreshness.ts';
import { detectSafariInstallation } from './safariInstallation.ts';

const { TZ } = process.env;
afterEach(() => {
  process.env.TZ = TZ;
  vi.useRealTimers();
});

const BACKUP = '2026-03-20';

// The limit lies between the last two rows: 30 days is still recent, 31 is more than
// `BACKUP_STALE_DAYS`. The first row has a clock set back by a day, and its -1 reads as today.
test.each([
  ['2026-03-19', -1, 'recent', 'Last backup today'],
  [BACKUP, 0, 'recent', 'Last backup today'],
  ['2026-03-21', 1, 'recent', 'Last backup yesterday'],
  ['2026-04-19', 30, 'recent', 'Last backup 30 days ago'],
  ['2026-04-20', 31, 'stale', 'Last backup 31 days ago'],
] as const)('on %s a backup of 20 March is %d days old', (today, days, freshness, text) => {
  // Warsaw and Auckland change their clocks between these dates, so dividing the hours passed by
  // 24 could miscount.
  for (const zone of ['Europe/Warsaw', 'America/Los_Angeles', 'Pacific/Auckland']) {
    process.env.TZ = zone;
    // Both times have no offset and are read in the zone set just above. On 21 March only two
    // minutes lie between them, yet that makes one day.
    vi.setSystemTime(`${today}T00:01`);
    const lastMinute = new Date(`${BACKUP}T23:59`).getTime();
    expect(daysSinceBackup(lastMinute)).toBe(days);
    expect(backupFreshness(lastMinute, todayEpochDay())).toBe(freshness);
    expect(describeLastBackup(lastMinute)).toBe(text);
  }
});

test('the first backup is urged only where the browser may lose the journal', () => {
  const today = epochDayFromIsoDate(BACKUP);
  expect([backupFreshness(null, today), describeLastBackup(null)]).toEqual([
    'never',
    'No backup yet',
  ]);
  const safe = {
    persistDenied: false,
    safariInstallation: undefined,
    dismissed: false,
    lastBackupAt: null,
  };
  expect(shouldNudgeBackup(safe)).toBe(false);
  expect(shouldNudgeBackup({ ...safe, safariInstallation: 'ios' })).toBe(true);
  // 0 is a moment like any other, only null means no backup. In Safari the reminder stays even so,
  // while below it goes.
  expect(shouldNudgeBackup({ ...safe, safariInstallation: 'ios', lastBackupAt: 0 })).toBe(true);
  const denied = { ...safe, persistDenied: true };
  expect(shouldNudgeBackup(denied)).toBe(true);
  expect(shouldNudgeBackup({ ...denied, dismissed: true })).toBe(false);
  expect(shouldNudgeBackup({ ...denied, lastBackupAt: 0 })).toBe(false);
});

const mac = (rest: string) => `Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) ${rest}`;
const iPhone = (rest: string) => `Mozilla/5.0 (iPhone; CPU iPhone OS 16_6 like Mac OS X) ${rest}`;

// The iPad row differs from a Mac by its 5 touch points, and so gives 'ios' even at version 15.
// With 0 points, version 16 is too old and 17 is enough.
test.each([
  [iPhone('Version/16.6 Mobile/15E148 Safari/604.1'), 5, 'ios'],
  [iPhone('CriOS/124.0 Mobile/15E148 Safari/604.1'), 5, undefined],
  [mac('Version/16.6 Safari/605.1.15'), 0, undefined],
  [mac('Version/17.4 Safari/605.1.15'), 0, 'mac'],
  [mac('Version/15.1 Safari/605.1.15'), 5, 'ios'],
  [mac('Chrome/124.0.0.0 Safari/537.36 Edg/124.0'), 0, undefined],
  [mac('Safari/605.1.15'), 0, undefined],
])('%s with %d touch points: %s', (userAgent, maxTouchPoints, expected) => {
  const browser = { userAgent, maxTouchPoints };
  expect(detectSafariInstallation({ ...browser, standalone: false })).toBe(expected);
  expect(detectSafariInstallation({ ...browser, standalone: true })).toBeUndefined();
});
