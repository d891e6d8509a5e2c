/**
 * Wraps every method of the journal as the contract classifies it: reads stay as they are, and writes are
 * counted while they run, and announced to the screens that show what has changed.
 */
import {
  areaContract,
  classifiedWriteGroups,
  isClassifiedWrite,
  keepsUnsavedText,
  RECONCILE_TABLES,
  TABLE_GROUPS,
  type TableGroup,
} from './repositoryContract.ts';
import { requestOrphanSweepRetry } from '../photos/sweepStamps.ts';
import { storageFullKind } from '../rules/storageFull.ts';
import { giveUpSpareRoom, withSpareRoom } from '../sqlite/spareRoom.ts';
import { beginJournalWrite } from '../sqlite/writeActivity.ts';
import { NOTHING_WRITTEN, type NothingWritten } from '../tables/areaTable.ts';
import type { EntryUpsert } from '../entries/saveEntry.ts';

type Written<Result> = NothingWritten extends Result
  ? Exclude<Result, NothingWritten> | undefined
  : Result;

export type Classified<Area> = {
  readonly [Method in keyof Area]: Area[Method] extends (
    ...parameters: infer Parameters
  ) => Promise<infer Result>
    ? (...parameters: Parameters) => Promise<Written<Result>>
    : Area[Method];
};

export type ClassifiedAreas<Areas> = { readonly [Name in keyof Areas]: Classified<Areas[Name]> };

/** The person has changed again what a deletion had changed, so the deletion can't be taken back any more. */
export class ChangedSinceError extends Error {}

export interface JournalUndo {
  readonly tables: readonly string[];
  /** `inPart` leaves out parts of records that are gone for good by now. */
  undo(options?: { readonly inPart?: boolean }, onEntriesGone?: () => void): Promise<void>;
  /**
   * An entry without any content stays only while a deletion could bring its photos back. Both functions
   * may remove such entries, and then call `onEntriesGone`.
   */
  finish(onEntriesGone?: () => void): Promise<void>;
}

export interface JournalCommands<Areas> {
  reconcileBuiltIns(options?: { unlessCurrent?: boolean }): Promise<void | NothingWritten>;
  discardEverything(): Promise<void>;
  undoable(body: (areas: Areas) => Promise<unknown>): Promise<JournalUndo>;
}

export type ClassifiedJournal<Areas> = ClassifiedAreas<Areas> & {
  reconcileBuiltIns(options?: { unlessCurrent?: boolean }): Promise<void>;
  discardEverything(): Promise<void>;
  /** The body must use the areas that it is given: the journal itself waits for this delete to end. */
  undoable(body: (areas: ClassifiedAreas<Areas>) => Promise<unknown>): Promise<JournalUndo>;
};

type Announce = (groups: readonly TableGroup[]) => void;
type Method = (...parameters: unknown[]) => Promise<unknown>;

export const JOURNAL_COMMANDS = ['reconcileBuiltIns', 'discardEverything', 'undoable'] as const;

/** `nothing` is the result that stands for "changed nothing", where it isn't the marker. */
export const wrapClassifiedWrite =
  <Parameters extends unknown[], Result>(
    write: (...parameters: Parameters) => Promise<Result>,
    groups: readonly TableGroup[] | ((...parameters: Parameters) => readonly TableGroup[]),
    announce: Announce,
    nothing: unknown = NOTHING_WRITTEN,
  ) =>
  (...parameters: Parameters): Promise<Written<Result>> =>
    whilePending(async () => {
      const result = await write(...parameters);
      if (result !== NOTHING_WRITTEN && result !== nothing) {
        announce(typeof groups === 'function' ? groups(...parameters) : groups);
      }
      return (result === NOTHING_WRITTEN ? undefined : result) as Written<Result>;
    });

const whilePending = async <Result>(work: () => Promise<Result>): Promise<Result> => {
  const end = beginJournalWrite();
  try {
    const result = await work();
    end();
    return result;
  } catch (error) {
    if (storageFullKind(error) === 'device') {
      // Files that were stored before the failure have no row: without this, they would stay for a week.
      requestOrphanSweepRetry();
      // The next try has some room then, if only to delete something.
      await giveUpSpareRoom();
    }
    end(false);
    throw error;
  }
};

/** Without `id`, which only an entry has that was saved before. */
const ENTRY_ITSELF: readonly string[] = [
  'uuid',
  'epochDay',
  'timestamp',
  'mood',
  'note',
  'dims',
  'tags',
  'bodyRegions',
  'presentationId',
  'starred',
] satisfies (keyof EntryUpsert)[];

/** After a new entry without records of other areas, the next screen reads only entries again. */
const isNewEntryAlone = (input: EntryUpsert) =>
  Object.entries(input).every(
    ([field, value]) =>
      ENTRY_ITSELF.includes(field) || (Array.isArray(value) && value.length === 0),
  );

const classifyMethod = (area: string, name: string, method: Method, announce: Announce) => {
  if (keepsUnsavedText(area, name)) {
    return (...parameters: unknown[]) => withSpareRoom(() => method(...parameters));
  }
  if (isClassifiedWrite(area, name)) {
    // Automatic logging answers with the number of doses that it wrote.
    const nothing = area === 'doses' && name === 'autoLogDueDoses' ? 0 : NOTHING_WRITTEN;
    const groups = classifiedWriteGroups(area, name);
    const isEntrySave = area === 'entries' && name === 'upsertEntry';
    const written = (input: unknown) =>
      isEntrySave && isNewEntryAlone(input as EntryUpsert) ? (['entry'] as const) : groups;
    return wrapClassifiedWrite(method, written, announce, nothing);
  }
  if (Object.hasOwn(areaContract(area)!.reads, name)) return method;
  throw new Error(`journal.${area}.${name} is neither a declared read nor a declared write`);
};

const classifyArea = (area: string, methods: object, announce: Announce) => {
  if (!areaContract(area)) {
    throw new Error(`journal.${area} is an area writes does not classify`);
  }
  return Object.fromEntries(
    Object.entries(methods).map(([name, member]) => [
      name,
      typeof member === 'function'
        ? classifyMethod(area, name, member.bind(methods) as Method, announce)
        : member,
    ]),
  );
};

export const classifyAreas = <Areas extends object>(areas: Areas, announce: Announce) =>
  Object.fromEntries(
    Object.entries(areas).map(([name, area]) => [name, classifyArea(name, area, announce)]),
  ) as ClassifiedAreas<Areas>;

export const classifyJournal = <Areas extends object>(
  { areas, commands }: { areas: Areas; commands: JournalCommands<Areas> },
  announce: Announce,
): ClassifiedJournal<Areas> => ({
  ...classifyAreas(areas, announce),
  reconcileBuiltIns: wrapClassifiedWrite(commands.reconcileBuiltIns, RECONCILE_TABLES, announce),
  discardEverything: wrapClassifiedWrite(commands.discardEverything, TABLE_GROUPS, announce),

  async undoable(body) {
    const written = new Set<TableGroup>();
    const note: Announce = (groups) => {
      groups.forEach((group) => written.add(group));
      // This comes before the commit: the reads that it causes wait for that.
      announce(groups);
    };
    const { tables, undo, finish } = await whilePending(() =>
      commands.undoable((capturing) => body(classifyAreas(capturing, note))),
    );
    const tellEntriesGone = () => announce(['entry']);
    return {
      tables,
      undo: wrapClassifiedWrite(
        (options?: Parameters<typeof undo>[0]) => undo(options, tellEntriesGone),
        () => [...written],
        announce,
      ),
      finish: () => finish(tellEntriesGone),
    };
  },
});
