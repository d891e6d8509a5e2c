/**
 * Lets two people write at random on two devices with the same journal, and merges their backups one
 * way, the other way, and both at once. PAIR_SEED plays the same pairs again, PAIRS says how many.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { makeRandom } from '../../../../../test/random.ts';
import {
  inAnyOrder,
  openDevice,
  packBackup,
  receive,
  send,
  type Device,
} from '../../../../../test/devices.ts';
import { fillJournal } from '../../../../../test/fillJournal.ts';
import { makeMemoryStorage } from '../../../../../test/memoryStorage.ts';
import { timestampOfDayAndTime, todayEpochDay } from '../../rules/epochDay.ts';
import { sectionOf } from '../archiveSections.ts';
import type { ArchivedRow } from '../rows/archiveSection.ts';
import type { JournalAreas } from '../../journal/journalRegistry.ts';

/**
 * With the defaults, the seeds run from 7 to 10. A test that lets the same pair write a second
 * time adds this number to the seed, which gives 11 to 14, so the second run draws other acts than
 * the first ones.
 */
const pairs = Number(process.env.PAIRS ?? 4);
const firstSeed = Number(process.env.PAIR_SEED ?? 7);
/**
 * The acts of a run lie an hour apart. After the start at 13:00 that begin sets, the first falls
 * at 14:00 and the twelfth at 1:00 of the next day. Acts on entries still ask for the day held in
 * today, so they find the entries after midnight, too.
 */
const ACTS = 12;
const HOUR = 60 * 60 * 1000;
const today = todayEpochDay();
const start = timestampOfDayAndTime(today, '12:00');

/**
 * Counts the ids given out. It is set back to 0 before a seed is played again, or the same acts
 * would create things under other ids and ties would end differently.
 */
let ids = 0;
beforeEach(() => {
  vi.stubGlobal('localStorage', makeMemoryStorage());
  // Only the date is faked. Timers stay real, so code that waits for one doesn't hang.
  vi.useFakeTimers({ toFake: ['Date'], now: start });
  // The same seed must give the same ids: the lower one wins a tie.
  vi.spyOn(crypto, 'randomUUID').mockImplementation(() => {
    // The product scatters the ids, so that a thing made later doesn't always have the higher one:
    // the first three begin with 7919, 5865 and 3811. The count in the second part keeps them
    // apart within a run. The time does so after the count is set back, as the filled journal got
    // its ids at an earlier hour.
    ids += 1;
    return `${(ids * 7919) % 9973}-${ids}-${Date.now()}-a-b`;
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** Things with words in them that can be written anew and deleted. */
interface Kind<Thing extends { readonly id: string | number }> {
  all(areas: JournalAreas): Promise<readonly Thing[]>;
  /**
   * Kinds without it let the act pass: the step still takes its hour and stands in the list of
   * acts, but nothing changes.
   */
  add?(areas: JournalAreas, word: string): Promise<unknown>;
  write(areas: JournalAreas, thing: Thing, word: string): Promise<unknown>;
  remove(areas: JournalAreas, thing: Thing): Promise<unknown>;
  /** It is there again when one of its parts was changed later. */
  readonly hasParts?: boolean;
  /** It goes with another thing. */
  readonly isPart?: boolean;
}
/**
 * Hides what a kind's things look like, so that all kinds fit in one table. This holds as long as
 * write and remove get just the things that all of the same kind has given.
 */
const kind = <Thing extends { readonly id: string | number }>(given: Kind<Thing>) =>
  given as unknown as Kind<{ readonly id: string }>;

/**
 * Gives an empty list where the checklist doesn't exist, so that the acts on questions find
 * nothing to do instead of failing.
 */
const questions = async ({ checklists }: JournalAreas) =>
  (await checklists.getStandaloneChecklist())?.items ?? [];
/**
 * The last group is the one whose tags are added, ordered and compared here. Adding, shuffling and
 * reading must all go through this function, or the expected order would belong to another group.
 */
const ownGroup = async ({ tags }: JournalAreas) => (await tags.getTagGroups()).at(-1)!;

/**
 * The names count: together with an id they make the key under which the last word on a thing is
 * kept. The acts that change a thing without a word must return the same form, such as "question
 * 12", and the three lists that can be ordered have the same names in ORDERS and ordersOf.
 */
const KINDS = {
  comfort: kind({
    all: (areas) => areas.comfortItems.getItems(),
    add: (areas, word) => areas.comfortItems.addItem(word),
    write: (areas, { id }, word) => areas.comfortItems.editItem(id, word),
    remove: (areas, { id }) => areas.comfortItems.deleteItem(id),
  }),
  question: kind({
    all: questions,
    add: (areas, word) => areas.checklists.addToStandaloneChecklist(word),
    write: (areas, { id }, word) => areas.checklists.editItem(id, word),
    remove: (areas, { id }) => areas.checklists.deleteItem(id),
  }),
  tag: kind({
    all: async (areas) => (await ownGroup(areas)).tags,
    add: async (areas, word) => areas.tags.addTag((await ownGroup(areas)).key, word),
    write: (areas, { id }, word) => areas.tags.renameTag(id, word),
    remove: (areas, { id }) => areas.tags.deleteTag(id),
  }),
  milestone: kind({
    all: (areas) => areas.milestones.getMilestones(),
    write: (areas, { id, epochDay, templateKey }, name) =>
      areas.milestones.upsertMilestone({ id, epochDay, templateKey, name }),
    remove: (areas, { id }) => areas.milestones.deleteMilestone(id),
  }),
  document: kind({
    all: (areas) => areas.documents.getDocuments(),
    write: (areas, document, title) => areas.documents.updateDocument({ ...document, title }),
    remove: (areas, { id }) => areas.documents.deleteDocument(id),
  }),
  provider: kind({
    all: (areas) => areas.appointments.getProviders(),
    write: (areas, provider, name) => areas.appointments.upsertProvider({ ...provider, name }),
    remove: (areas, { id }) => areas.appointments.deleteProvider(id),
  }),
  procedure: kind({
    all: (areas) => areas.procedures.getProcedures(),
    write: (areas, { id }, notes) => areas.procedures.setNotes(id, notes),
    remove: (areas, { id }) => areas.procedures.deleteProcedure(id),
    hasParts: true,
  }),
  tryout: kind({
    all: (areas) => areas.tryouts.getTryouts(),
    write: (areas, tryout, label) => areas.tryouts.upsertTryout({ ...tryout, label }),
    remove: (areas, { id }) => areas.tryouts.deleteTryout(id),
    hasParts: true,
  }),
  category: kind({
    all: (areas) => areas.roadmap.getCategories(),
    write: (areas, { id }, name) => areas.roadmap.renameCategory(id, name),
    remove: (areas, { id }) => areas.roadmap.deleteCategory(id),
    hasParts: true,
  }),
  goal: kind({
    all: (areas) => areas.roadmap.getCustomGoals(),
    write: (areas, { id }, text) => areas.roadmap.updateCustomGoalText(id, text),
    remove: (areas, { id }) => areas.roadmap.deleteCustomGoal(id),
    isPart: true,
  }),
  institution: kind({
    all: (areas) => areas.roadmap.getInstitutions(),
    write: (areas, { id }, name) => areas.roadmap.renameInstitution(id, name),
    remove: (areas, { id }) => areas.roadmap.deleteInstitution(id),
    hasParts: true,
  }),
};

type Random = ReturnType<typeof makeRandom>;
/**
 * What it gives is used in two ways: an order gives the ids as they were put, any other act the
 * key of the thing whose last word no longer counts, or nothing.
 */
type Act = (areas: JournalAreas, random: Random) => Promise<unknown>;
const idsOf = (things: readonly { readonly id: string }[]) => things.map(({ id }) => id);

/**
 * These return the whole order that was asked for, not the one read back, so the test compares the
 * list after the merge with what the person wanted.
 */
const ORDERS: Readonly<Record<string, Act>> = {
  async comfort({ comfortItems }, { shuffle }) {
    const order = shuffle(idsOf(await comfortItems.getItems()));
    await comfortItems.reorder(order);
    return order;
  },
  async question({ checklists }, { shuffle }) {
    const { id, items } = (await checklists.getStandaloneChecklist())!;
    const order = shuffle(idsOf(items));
    await checklists.reorder(id, order);
    return order;
  },
  async tag(areas, { shuffle }) {
    const { key, tags } = await ownGroup(areas);
    const order = shuffle(idsOf(tags));
    await areas.tags.reorder(key, order);
    return order;
  },
};

/** Everything else. Gives the thing that was changed without a word, if it is one of the kinds. */
const OTHER_ACTS: Readonly<Record<string, Act>> = {
  // A tick changes the whole record. If one device words a question at step 3 and the other, which
  // hasn't heard of it, ticks the same question at step 5, the later record wins with its old
  // text. So neither the word nor a deletion from before can be expected any more, and the key is
  // given to have it forgotten.
  async tick(areas, { pick }) {
    const item = pick(await questions(areas));
    if (item) await areas.checklists.setItemChecked(item.id, !item.checked);
    return `question ${item?.id}`;
  },
  async linkMilestone({ milestones, procedures, tryouts }, { pick }) {
    const milestone = pick(await milestones.getMilestones());
    // The null among the choices lets a link be taken off again as well as set.
    const procedureId = pick([null, ...idsOf(await procedures.getProcedures())]);
    const tryoutId = pick([null, ...idsOf(await tryouts.getTryouts())]);
    if (milestone) {
      const { id, name, epochDay, templateKey } = milestone;
      const links = { procedureId, tryoutId };
      await milestones.upsertMilestone({ id, name, epochDay, templateKey, ...links });
    }
    return `milestone ${milestone?.id}`;
  },
  // Gives no key, since appointments are not among the kinds and no word on them is kept.
  async linkAppointment({ appointments, procedures }, { pick }) {
    const appointment = pick(await appointments.getAppointments());
    const procedureId = pick([null, ...idsOf(await procedures.getProcedures())]);
    const providerId = pick([null, ...idsOf(await appointments.getProviders())]);
    if (appointment) {
      await appointments.upsertAppointment({ ...appointment, procedureId, providerId });
    }
  },
  async linkDocument({ documents, milestones, procedures, roadmap }, { pick }) {
    const document = pick(await documents.getDocuments());
    const idIn = async (things: Promise<readonly { readonly id: string }[]>) =>
      pick(idsOf(await things))!;
    // The target kind called goal leads to an institution here, not to one of the custom goals
    // that the kind of the same name in KINDS stands for.
    const kind = pick(['milestone', 'procedure', 'goal'] as const)!;
    // The readers are functions, so just the one for the chosen kind runs. If there is nothing of
    // that kind left, the id is undefined and the document loses its target.
    const id = await {
      milestone: () => idIn(milestones.getMilestones()),
      procedure: () => idIn(procedures.getProcedures()),
      goal: () => idIn(roadmap.getInstitutions()),
    }[kind]();
    if (document) await documents.setDocumentTarget(document.id, id ? { kind, id } : null);
    return `document ${document?.id}`;
  },
  async tagEntry(areas, { pick, shuffle }) {
    const entry = pick(await areas.entries.entriesForDay(today));
    // Takes two tags at most; fewer, or none, if the group has lost its tags by then.
    const tags = shuffle(idsOf((await ownGroup(areas)).tags)).slice(0, 2);
    if (entry) await areas.entries.upsertEntry({ id: entry.id, tags });
  },
  async trashEntry({ entries }, { pick }) {
    const entry = pick(await entries.entriesForDay(today));
    if (entry) await entries.deleteEntry(entry.id);
  },
  // Purging and restoring need an entry in the trash of the same device. Until one has got there,
  // these acts do nothing.
  async purgeEntry({ entries }, { pick }) {
    const entry = pick(await entries.trashedEntries());
    if (entry) await entries.purgeEntry(entry.id);
  },
  async restoreEntry({ entries }, { pick }) {
    const entry = pick(await entries.trashedEntries());
    if (entry) await entries.restoreEntry(entry.id);
  },
  // Gives no key, as words on goals are never kept. The change can still bring back a category
  // that the other device has deleted, which is why a deleted category isn't expected to be gone.
  async changeGoal({ roadmap }, { pick }) {
    const goal = pick(await roadmap.getCustomGoals());
    if (goal) await roadmap.setCustomGoalStatus(goal.id, 'checked');
  },
  async count({ stock }, { pick }) {
    const quantity = pick([1, 2, 30])!;
    const count = { drug: 'Estradiol', quantity, unit: 'pack', recordedEpochDay: today };
    await stock.upsertEntry(count);
  },
  async deleteCount({ stock }, { pick }) {
    const count = pick(await stock.getEntries());
    if (count) await stock.deleteEntry(count.id);
  },
  // Makes the reminders that deleteReminder looks for. That one passes over reminders from any
  // other source.
  remindToOrder: ({ stock }) => stock.reconcileRunOutReminders(today),
  async deleteReminder({ reminders }, { pick }) {
    const toOrder = (await reminders.getReminders()).filter(({ autoSource }) =>
      autoSource?.startsWith('stock:'),
    );
    const reminder = pick(toOrder);
    if (reminder) await reminders.deleteReminder(reminder.id);
  },
};

/** What was said last of each thing, on whichever device; nothing of what was deleted. */
interface LastWords {
  /**
   * The key is the kind and the id. A value without a word stands for a deletion; a thing that
   * isn't in here is not checked at all.
   */
  readonly words: Map<string, { readonly word?: string; readonly hasParts?: boolean }>;
  readonly orders: Map<string, readonly string[]>;
  readonly acts: string[];
}

interface Life {
  /** By how much each device's clock is wrong. */
  readonly clocks?: readonly number[];
  /** Runs after each act, with the clock of whom it concerns. */
  readonly tell?: (writer: Device, other: Device, setClock: (of: Device) => void) => Promise<void>;
}

const writeAtRandom = async (
  devices: readonly Device[],
  seed: number,
  { clocks = [0, 0, 0], tell }: Life = {},
): Promise<LastWords> => {
  // This is the true time. It goes on from where the last run stopped, so a second run is later
  // than the first, while a device sees this time plus the error of its own clock.
  let now = Date.now();
  const setClock = (of: Device) => vi.setSystemTime(now + clocks[devices.indexOf(of)]);
  // The draws depend on the seed and on what the lists hold. From the same journal, clock and
  // count of ids, a seed therefore plays the same acts again.
  const random = makeRandom(seed);
  const said: LastWords = { words: new Map(), orders: new Map(), acts: [] };
  for (let step = 0; step < ACTS; step += 1) {
    // An hour between acts leaves no doubt about which of two changes was the later one, as long
    // as the clocks are right.
    now += HOUR;
    const device = random.pick([...devices.keys()])!;
    const { areas } = devices[device];
    setClock(devices[device]);
    // The doubles are weights: of seven draws, two write, two do something else, and one each
    // removes, adds or orders.
    const what = random.pick(['write', 'write', 'remove', 'add', 'order', 'other', 'other'])!;
    // The dot at the end closes the number. Without it, "word 7.1" would also be found in "word
    // 7.10", and a lost word would pass as kept.
    const word = `word ${seed}.${step}.`;
    const choices: object = what === 'order' ? ORDERS : what === 'other' ? OTHER_ACTS : KINDS;
    const [name, act] = random.pick<[string, unknown]>(Object.entries(choices))!;
    said.acts.push(`${device}: ${what} ${name}`);
    // An act that gives nothing turns into the key "undefined", which no thing has, so nothing is
    // forgotten.
    if (what === 'other') said.words.delete(String(await (act as Act)(areas, random)));
    else if (what === 'order') {
      said.orders.set(name, (await (act as Act)(areas, random)) as readonly string[]);
    } else {
      const { all, add, write, remove, hasParts, isPart } = act as Kind<{ readonly id: string }>;
      const thing = random.pick(await all(areas));
      // What is added isn't noted as a last word. It counts from the first time that somebody
      // writes it anew or deletes it.
      if (what === 'add') await add?.(areas, word);
      else if (thing) {
        await (what === 'write' ? write(areas, thing, word) : remove(areas, thing));
        const order = said.orders.get(name);
        if (order && what === 'remove') {
          // Its place goes with it.
          said.orders.set(
            name,
            order.filter((id) => id !== thing.id),
          );
        }
        // A part is left out because its record can take it along: a goal written at step 4 is
        // gone when its category is deleted at step 6, so its word can't be demanded. For other
        // things, a later word replaces an earlier deletion and the other way round.
        if (!isPart)
          said.words.set(`${name} ${thing.id}`, what === 'write' ? { word } : { hasParts });
      }
    }
    // The other device is the next in line, and the first after the last. For two devices that is
    // simply the one that didn't write.
    await tell?.(devices[device], devices[(device + 1) % devices.length], setClock);
  }
  // Puts the right clock back, an hour after the last act, so that a merge which follows is later
  // than all the writing.
  vi.setSystemTime(now + HOUR);
  return said;
};

const WAYS: Readonly<Record<string, (one: Device, other: Device) => Promise<void>>> = {
  // The second backup is packed after the first merge, so it already holds the outcome of that
  // merge.
  async 'one first'(one, other) {
    await send(one, other);
    await send(other, one);
  },
  'the other first': (one, other) => WAYS['one first'](other, one),
  async 'both at once'(one, other) {
    // Both backups must be packed before either is received. Otherwise the second would contain
    // what the first merge decided, and the devices would no longer decide on their own.
    const [mine, theirs] = [await packBackup(one), await packBackup(other)];
    await receive(one, theirs);
    await receive(other, mine);
    // One more round, in which each device hears what the other made of the merge.
    await WAYS['one first'](one, other);
  },
};

const ordersOf = async ({ areas }: Device): Promise<Record<string, readonly string[]>> => ({
  comfort: idsOf(await areas.comfortItems.getItems()),
  question: idsOf(await questions(areas)),
  tag: idsOf((await ownGroup(areas)).tags),
});

/** A file that a device has already gets another name there. */
const journalOf = async ({ areas }: Device) => {
  const { journal } = await areas.archive.snapshot();
  // Deletions are left out of the comparison. Comfort items are taken out here and come back below
  // with no more than id and text, so their other fields don't count.
  const told = JSON.stringify({ ...journal, deletions: [], comfortItems: [] });
  return inAnyOrder({
    ...(JSON.parse(told.replaceAll(/(?<=FileName":)"[^"]*"/gi, '""')) as object),
    comfortItems: journal.comfortItems.map(({ id, text }) => [id, text]),
  });
};

const openPair = async () => {
  const origin = await openDevice();
  await fillJournal(origin.areas, today);
  // Gives the three lists that can be ordered at least two items, so that shuffling can change
  // something.
  for (const word of ['Walk', 'Music']) {
    await origin.areas.comfortItems.addItem(word);
    await origin.areas.checklists.addToStandaloneChecklist(word);
    await origin.areas.tags.addTag((await ownGroup(origin.areas)).key, word);
  }
  // Both devices start from this one backup and so share the ids of all records in it. Two
  // journals filled separately would have nothing to merge record by record.
  const backup = await packBackup(origin);
  const devices = [await openDevice(), await openDevice()] as const;
  const begin = async () => {
    vi.setSystemTime(start + HOUR);
    for (const device of devices) {
      // What was deleted on it before would count.
      await device.commands.discardEverything();
      await receive(device, backup, 'replace');
    }
    // Comes last, after both devices have received the backup, so that ids used up on the way
    // don't shift those of the acts.
    ids = 0;
  };
  return { devices, begin };
};

/** Gives what both devices hold. */
const expectLastWords = async (
  devices: readonly Device[],
  { words, orders: wantedOrders }: LastWords,
  played: string,
) => {
  // What follows looks at the first device alone. That is enough, as the second must equal it in
  // records and in orders.
  const journal = await journalOf(devices[0]);
  const orders = await ordersOf(devices[0]);
  expect(await journalOf(devices[1]), played).toEqual(journal);
  expect(await ordersOf(devices[1]), played).toEqual(orders);
  const text = JSON.stringify(journal);
  for (const [thing, { word, hasParts }] of words) {
    const id = thing.split(' ')[1];
    // The rows stand in this text as JSON within JSON, hence the backslashes. The search is for a
    // record with the id as its own, so a mention under another field name doesn't count. A
    // deleted thing with parts may be there again and isn't checked.
    if (word) expect(text, played).toContain(word);
    else if (!hasParts) expect(text, played).not.toContain(`\\"id\\":\\"${id}\\"`);
  }
  for (const [list, wanted] of wantedOrders) {
    // Compares just the items that are in both lists. If c, a, b was wanted, b is gone and d was
    // added since, then c, a is compared with c, a; where d stands doesn't matter.
    const kept = orders[list].filter((id) => wanted.includes(id));
    expect(kept, played).toEqual(wanted.filter((id) => kept.includes(id)));
  }
  return text;
};

test('two devices end the same, with the last word on everything', async () => {
  const { devices, begin } = await openPair();

  for (let seed = firstSeed; seed < firstSeed + pairs; seed += 1) {
    const ends: string[] = [];
    for (const [way, merge] of Object.entries(WAYS)) {
      // Sets journals, clock and ids back for each of the three ways, so they merge the same
      // writing and their results can be compared.
      await begin();
      const said = await writeAtRandom(devices, seed);
      await merge(...devices);

      const played = `PAIR_SEED=${seed}, ${way}: ${said.acts.join('; ')}`;
      const text = await expectLastWords(devices, said, played);
      // A place that changed on both devices may count as changed a millisecond later or not.
      ends.push(text.replaceAll(/updatedAt\W+\d+/g, ''));
    }
    expect(new Set(ends).size, `PAIR_SEED=${seed}: it matters who merges first`).toBe(1);
  }
});

const MONTH = 30 * 24 * HOUR;

test('what either has heard of and changes is the last word, though one clock is a month ahead', async () => {
  const { devices, begin } = await openPair();
  for (let seed = firstSeed; seed < firstSeed + pairs; seed += 1) {
    await begin();
    const said = await writeAtRandom(devices, seed, {
      clocks: [MONTH, 0],
      async tell(writer, other, setClock) {
        // Even seeds let the writer tell its news first. With odd ones the other device sends
        // first, a backup that doesn't know of the act yet and must not undo it.
        const both = seed % 2 === 0 ? [writer, other] : [other, writer];
        for (const from of both) {
          const to = from === writer ? other : writer;
          // The receiver merges by its own clock, right or wrong.
          setClock(to);
          await send(from, to);
        }
      },
    });
    await expectLastWords(devices, said, `PAIR_SEED=${seed}: ${said.acts.join('; ')}`);

    // What both change by right clocks, without a word to each other, must not stay two things.
    const alone = await writeAtRandom(devices, seed + pairs);
    await WAYS['both at once'](...devices);
    const [one, other] = [await journalOf(devices[0]), await journalOf(devices[1])];
    expect(one, `PAIR_SEED=${seed}: ${alone.acts.join('; ')}`).toEqual(other);
  }
});

/** By collection, what a journal shows; reminders that the app keeps by itself may come and go. */
const recordsIn = (journal: object) =>
  Object.entries(journal).flatMap(([name, rows]) =>
    name === 'deletions' || name === 'reminders'
      ? []
      : (rows as readonly (ArchivedRow & { readonly trashedAt?: number })[])
          .filter(({ trashedAt }) => trashedAt == null)
          .map((row) =>
            // A new count of the same drug has another id.
            name === 'medicationStock' ? name : `${name} ${sectionOf(name).identityOf(row)}`,
          ),
  );

test('what an old backup brings back stays on both devices, whatever was deleted since', async () => {
  const { devices, begin } = await openPair();
  for (let seed = firstSeed; seed < firstSeed + pairs; seed += 1) {
    await begin();
    const before = await writeAtRandom(devices, seed);
    await WAYS['both at once'](...devices);
    const old = await packBackup(devices[0]);
    const since = await writeAtRandom(devices, seed + pairs);
    // Both devices must know of all deletions before the backup is restored, or the test would
    // prove nothing about outliving them.
    await WAYS['one first'](...devices);

    // Odd seeds restore on the first device, even ones on the second.
    const [restoring, other] = seed % 2 ? devices : devices.toReversed();
    await receive(restoring, old, 'replace');
    // Seeds that can be divided by three let the other device send first, so its deletions reach
    // the restored journal before it has told anything. With seed 7 the restoring device begins,
    // with seed 9 the other one.
    await WAYS[seed % 3 ? 'one first' : 'the other first'](restoring, other);
    await WAYS['both at once'](restoring, other);

    const played = `PAIR_SEED=${seed}: ${[...before.acts, ...since.acts].join('; ')}`;
    const { journal } = await other.areas.archive.snapshot();
    // Looks at the device that didn't restore, since it had the deletions. It may hold more than
    // the backup, but nothing of the backup may be missing.
    expect(recordsIn(journal), played).toEqual(expect.arrayContaining(recordsIn(old.journal())));
    expect(await journalOf(devices[0]), played).toEqual(await journalOf(devices[1]));
  }
});

/** What a new journal leaves out; the journal that is filled has records in all of it. */
const LEFT_OUT = [
  ...['documents', 'hairRemovalSessions', 'letters', 'procedures', 'progressPhotos'],
  ...['roadmapCategories', 'roadmapChecks', 'roadmapGoals', 'tryouts', 'wearSessions'],
];

const hiddenOn = async ({ areas }: Device) => {
  const states = await areas.areaStates.getAreaStates();
  return Object.keys(states).filter((area) => states[area].hidden);
};

test('new devices hide nothing but what somebody hid, and three end alike, with old backups, too', async () => {
  const pair = await openPair();
  const devices = [...pair.devices, await openDevice()];
  const exchange = async () => {
    for (const from of devices) {
      // Six backups make a round. By its end everyone has heard of everyone; a second round passes
      // on what the merges have made of that.
      for (const to of devices) if (from !== to) await send(from, to);
    }
  };
  const expectAlike = async (played: string) => {
    const [one, ...others] = await Promise.all(devices.map(journalOf));
    for (const other of others) expect(other, played).toEqual(one);
  };

  for (let seed = firstSeed; seed < firstSeed + pairs; seed += 1) {
    await pair.begin();
    const random = makeRandom(seed);
    // The first or the third device keeps the filled journal; the other of them and the second one
    // start empty.
    const [old, ...fresh] = random.shuffle([devices[0], devices[2]]).concat(devices[1]);
    const whole = await packBackup(devices[0]);
    await receive(old, whole, 'replace');
    for (const { areas, commands } of fresh) {
      await commands.discardEverything();
      // Hides these areas without anybody having chosen it. The set of expected areas below
      // therefore starts empty: the device with records in them has to win.
      await areas.areaStates.leaveOutAtFirst(LEFT_OUT);
    }
    const played = `PAIR_SEED=${seed}`;
    const hidden = new Set<string>();
    for (let step = 0; step < 6; step += 1) {
      vi.setSystemTime(Date.now() + HOUR);
      const area = random.pick(LEFT_OUT)!;
      const hides = random.pick([true, false])!;
      await random.pick(devices)!.areas.areaStates.setAreasHidden([area], hides);
      hidden[hides ? 'add' : 'delete'](area);
      const [from, to] = random.shuffle(devices);
      // One backup between two of the three devices leaves the third without the news, so choices
      // also meet that were made in ignorance of each other.
      await send(from, to);
    }
    await exchange();
    await exchange();
    await expectAlike(played);
    for (const device of devices) {
      expect(await hiddenOn(device), played).toEqual([...hidden].sort());
    }

    const before = await packBackup(random.pick(devices)!);
    // Here three devices write. Just the list of acts is used, for the message of a failure.
    const { acts } = await writeAtRandom(devices, seed);
    // Only what was deleted by then, as far as the device knows, gives way to the backup.
    await exchange();
    await receive(random.pick(devices)!, before, 'replace');
    await exchange();
    await exchange();
    await expectAlike(`${played}: ${acts.join('; ')}`);
    // The second device may be the one that restored or one that only heard of it. As all three
    // are alike by now, looking at one is enough.
    const { journal } = await devices[1].areas.archive.snapshot();
    expect(recordsIn(journal), played).toEqual(expect.arrayContaining(recordsIn(before.journal())));
  }
});
