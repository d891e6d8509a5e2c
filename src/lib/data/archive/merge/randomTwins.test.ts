/**
 * Lets three devices enter the same things at random, of which there can be only one, replace pictures,
 * delete some, and restore each other's old backups. TWIN_SEED plays the same lives again, TWINS says
 * how many.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { inAnyOrder, openDevice, packBackup, receive, send } from '../../../../../test/devices.ts';
import { fillJournal } from '../../../../../test/fillJournal.ts';
import { makeMemoryStorage } from '../../../../../test/memoryStorage.ts';
import { makeRandom } from '../../../../../test/random.ts';
import { timestampOfDayAndTime, todayEpochDay } from '../../rules/epochDay.ts';
import { findEraConflict } from '../../transition/eras.ts';
import { INSTITUTION_CHANGE_STATUSES } from '../../transition/roadmap.ts';
import { latestInstitutionStatus } from '../../../transition/roadmapView.ts';
import type { JournalAreas } from '../../journal/journalRegistry.ts';
import type { Device } from '../../../../../test/devices.ts';

/**
 * TWINS=1 with TWIN_SEED=9 plays seed 9 alone; with neither set, seeds 1 to 6 are played.
 */
const lives = Number(process.env.TWINS ?? 6);
const firstSeed = Number(process.env.TWIN_SEED ?? 1);
const HOUR = 60 * 60 * 1000;
const today = todayEpochDay();

beforeEach(() => {
  vi.stubGlobal('localStorage', makeMemoryStorage());
  // Only Date is faked, so promises and timers run as usual. The clock stands at noon until
  // setSystemTime moves it, which makes equal times within one step certain.
  vi.useFakeTimers({ toFake: ['Date'], now: timestampOfDayAndTime(today, '12:00') });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

type Random = ReturnType<typeof makeRandom>;
type Act = (areas: JournalAreas, random: Random, word: string) => Promise<unknown>;

/**
 * The bytes of a picture are the word itself, so shownOn can decode them and compare pictures as
 * text.
 */
const picture = (word: string) => ({
  full: new TextEncoder().encode(word),
  thumb: new Uint8Array(1),
});

/**
 * The test picks among these entries by chance, so adding, removing or reordering one, or drawing
 * from random more or less often within one, changes what a given seed plays.
 */
const ACTS: Readonly<Record<string, Act>> = {
  // This counts on the backup holding milestones. No act deletes one, so the pick has something to
  // choose from even after a restore.
  async replacePhoto({ milestones }, { pick }, word) {
    const milestone = pick(await milestones.getMilestones())!;
    await milestones.upsertMilestone({
      ...milestone,
      photo: { action: 'replace', photo: picture(word) },
    });
  },
  async removePhoto({ milestones }, { pick }) {
    const milestone = pick(await milestones.getMilestones())!;
    await milestones.upsertMilestone({ ...milestone, photo: { action: 'remove' } });
  },
  // Devices that have not met can each record the surgery of the same procedure, and must end with
  // one milestone. Half the choices also write a text to it, so that both sides may have something
  // to lose.
  async celebrateSurgery({ milestones, procedures }, { pick }, word) {
    const procedure = pick(await procedures.getProcedures())!;
    const id = await procedures.recordSurgeryMilestone(procedure.id);
    const milestone = (await milestones.getMilestones()).find((one) => one.id === id)!;
    const { description } = milestone;
    if (pick([true, false])) {
      // An empty description is dropped before joining: nothing and "word 3" give "word 3",
      // without blank lines in front.
      const texts = [description, word].filter(Boolean);
      await milestones.upsertMilestone({
        ...milestone,
        photo: undefined,
        description: texts.join('\n\n'),
      });
    }
  },
  // The first document is taken, not a random one, so that devices compete over the target of the
  // same document.
  async keepDocument({ documents, milestones }, { pick }) {
    const [document] = await documents.getDocuments();
    const { id } = pick(await milestones.getMilestones())!;
    await documents.setDocumentTarget(document.id, { kind: 'milestone', id });
  },
  // A taper the device already knows is changed under its own id. Without one the id is undefined,
  // so two devices that have not met each start a taper of their own.
  async planDilation({ taper, procedures }, { pick }) {
    const procedure = pick(await procedures.getProcedures())!;
    await taper.upsertTaper({
      id: (await taper.getTaper())?.id,
      procedureId: procedure.id,
      startEpochDay: today + pick([1, 2, 3])!,
      stages: [{ days: 30, everyNDays: 1 }],
    });
  },
  async beginEra({ eras }, { pick }, word) {
    // Start days lie two apart, so eras that end the day after they start cannot overlap: days 1
    // to 2, then 3 to 4. Those without an end can.
    const startEpochDay = today + pick([1, 3, 5, 7])!;
    const era = { name: word, startEpochDay, endEpochDay: pick([null, startEpochDay + 1])! };
    // The check sees only the eras on this device. Clashes between devices are still possible, and
    // are left for the merge to settle.
    if (!findEraConflict(await eras.getEras(), era)) await eras.upsertEra(era);
  },
  async renameEra({ eras }, { pick }, word) {
    const era = pick(await eras.getEras());
    if (era) await eras.upsertEra({ ...era, name: word });
  },
  async deleteEra({ eras }, { pick }) {
    const era = pick(await eras.getEras());
    if (era) await eras.deleteEra(era.id);
  },
  async muteEra({ eras, eraMutes }, { pick }) {
    const era = pick(await eras.getEras());
    if (era) await eraMutes.setEraMuted(era.id, pick([true, false])!);
  },
  // Each status is given for the same institution and the same day, so the day alone cannot tell
  // which one is the latest.
  async tellInstitution({ roadmap }, { pick }) {
    const [{ id: institution }] = await roadmap.getInstitutions();
    const status = pick(INSTITUTION_CHANGE_STATUSES)!;
    await roadmap.addInstitutionChange({ institution, status, epochDay: today });
  },
};

/** All that the screens show of it, with the pictures themselves. */
const shownOn = async ({ areas, files }: Device) => {
  const { journal } = await areas.archive.snapshot();
  const names = [...(await areas.milestones.getMilestones())].map(async ({ id, photo }) => {
    const bytes = photo && (await files.read(photo.fileName));
    return [id, bytes ? new TextDecoder().decode(bytes) : null];
  });
  // Deletions are emptied because no screen shows them. File names are blanked below, as in
  // "photoFileName":"a.jpg" becoming "photoFileName":"", since the pictures are compared by
  // content; a null has no quotes and stays null.
  const told = JSON.stringify({ ...journal, deletions: [] });
  return {
    journal: inAnyOrder(JSON.parse(told.replaceAll(/(?<=FileName":)"[^"]*"/gi, '""'))),
    pictures: Object.fromEntries(await Promise.all(names)),
    taper: await areas.taper.getTaper(),
    institution: latestInstitutionStatus(await areas.roadmap.getInstitutionChanges()),
  };
};

test('what there can be only one of is the same one on three devices', async () => {
  const origin = await openDevice();
  await fillJournal(origin.areas, today);
  await origin.areas.procedures.upsertProcedure({ name: 'Second surgery', surgeryEpochDay: today });
  // The lives start without a taper, so that several devices can each plan a first one.
  await origin.db.run('DELETE FROM taper');
  const backup = await packBackup(origin);
  const devices = [await openDevice(), await openDevice(), await openDevice()] as const;
  const start = Date.now();

  for (let seed = firstSeed; seed < firstSeed + lives; seed += 1) {
    // Each life goes back to the same hour. Its steps then run from two to 25 hours after the
    // start, an hour apart, so no two steps share a time.
    vi.setSystemTime(start + HOUR);
    for (const device of devices) {
      // What was deleted on it before would count.
      await device.commands.discardEverything();
      await receive(device, backup, 'replace');
    }
    const random = makeRandom(seed);
    const played: string[] = [`TWIN_SEED=${seed}`];
    const backups = [backup];
    for (let step = 0; step < 24; step += 1) {
      vi.setSystemTime(start + HOUR * (step + 2));
      const device = random.pick([0, 1, 2])!;
      const other = random.pick([0, 1, 2].filter((one) => one !== device))!;
      // Of twenty numbers, 0 restores a backup, 1 to 4 send to another device, 19 makes a backup,
      // and the fourteen from 5 to 18 play an act.
      const move = random.pick([...Array(20).keys()])!;
      if (move === 0) {
        // Place 0 is the common beginning; later places may come from any of the devices, so one
        // can go back to the past of another.
        const place = random.pick([...backups.keys()])!;
        await receive(devices[device], backups[place], 'replace');
        played.push(`${device} restores backup ${place}`);
        continue;
      }
      if (move === 19) {
        played.push(`${device} makes backup ${backups.length}`);
        backups.push(await packBackup(devices[device]));
        continue;
      }
      if (move < 5) {
        await send(devices[device], devices[other]);
        played.push(`${device} to ${other}`);
        continue;
      }
      const [name, act] = random.pick(Object.entries(ACTS))!;
      played.push(`${device}: ${name}`);
      await act(devices[device].areas, random, `word ${step}`);
    }
    // Each device receives from both others, twice over. The second round carries back what a
    // device settled only after it had sent in the first.
    for (const to of [0, 1, 2, 0, 1, 2]) {
      for (const from of [0, 1, 2]) if (from !== to) await send(devices[from], devices[to]);
    }

    const [first, ...others] = await Promise.all(devices.map(shownOn));
    for (const other of others) expect(other, played.join('; ')).toEqual(first);
    // Devices could agree and still be wrong, so this looks for broken rules. GROUP BY true puts
    // all tapers in one group, which gives a row only if there are two or more; the second half
    // finds documents kept with a milestone that is gone.
    const twice = await devices[0].db.query(
      `SELECT 'taper' FROM taper GROUP BY true HAVING count(*) > 1
       UNION ALL SELECT 'document' FROM document WHERE target_kind = 'milestone'
         AND target_id NOT IN (SELECT uuid FROM milestone)`,
    );
    expect(twice, played.join('; ')).toEqual([]);
  }
});
