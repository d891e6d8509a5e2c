/** Sessions of laser, electrolysis or other hair removal, with photos. */
import { makeRecordPhotos } from '../photos/recordPhotos.ts';
import { NO_COST, type Cost } from '../rules/cost.ts';
import {
  lastDayOnOrBefore,
  makeUuidTable,
  price,
  type JournalDatabase,
} from '../tables/areaTable.ts';
import { assertOneOf, assertWholeNumber, trimOrNull } from '../tables/validation.ts';
import { HAIR_REMOVAL_AREAS, type HairRemovalArea } from './hairRemovalAreas.ts';
import type { NormalizedPhoto } from '../photos/mediaRows.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { EpochDay } from '../rules/epochDay.ts';

export const HAIR_REMOVAL_METHODS = ['laser', 'electrolysis', 'other'] as const;
/**
 * Derived from the list that assertSession checks against, so the type and the check at run time
 * can't drift apart.
 */
export type HairRemovalMethod = (typeof HAIR_REMOVAL_METHODS)[number];

export const PAIN_RATING_MIN = 1;
export const PAIN_RATING_MAX = 5;
export const SESSION_MINUTES_MIN = 1;
/**
 * A whole day: 24 times 60 minutes.
 */
export const SESSION_MINUTES_MAX = 1440;

/**
 * The id is the row's uuid. Photos refer to the integer id of the row instead, so the photo
 * methods translate between the two.
 */
export interface HairRemovalSession {
  readonly id: string;
  readonly epochDay: EpochDay;
  readonly area: HairRemovalArea;
  readonly method: HairRemovalMethod;
  readonly painRating: number | null;
  readonly minutes: number | null;
  readonly cost: Cost;
  readonly provider: string;
  readonly note: string | null;
}

/**
 * Day, area and method must be given; the rest may be left out, the id too, and the cost may be
 * given in part.
 */
type SessionUpsert = Pick<HairRemovalSession, 'epochDay' | 'area' | 'method'> &
  Partial<Omit<HairRemovalSession, 'epochDay' | 'area' | 'method' | 'cost'>> & {
    readonly cost?: Partial<Cost> | null;
  };

export interface HairRemovalPhoto {
  readonly id: string;
  readonly sessionId: string;
  readonly fileName: string;
}

/**
 * Null means not stated and skips the range check. Undefined would not skip it, so upsertSession
 * turns missing numbers into null before the record gets here.
 */
const assertSession = ({ area, method, painRating, minutes }: Omit<HairRemovalSession, 'id'>) => {
  assertOneOf(HAIR_REMOVAL_AREAS, 'hair-removal area', area);
  assertOneOf(HAIR_REMOVAL_METHODS, 'hair-removal method', method);
  if (painRating !== null) {
    assertWholeNumber('pain rating', painRating, PAIN_RATING_MIN, PAIN_RATING_MAX);
  }
  if (minutes !== null) {
    assertWholeNumber('session minutes', minutes, SESSION_MINUTES_MIN, SESSION_MINUTES_MAX);
  }
};

export const makeHairRemovalTable = (db: JournalDatabase) =>
  makeUuidTable<Omit<HairRemovalSession, 'id'>>(db, {
    table: 'hair_removal_session',
    columns: {
      epochDay: 'epoch_day',
      area: 'area',
      method: 'method',
      painRating: 'pain_rating',
      minutes: 'minutes',
      cost: price,
      provider: 'provider',
      note: 'note',
    },
    guard: assertSession,
  });

export const makeHairRemovalArea = (db: JournalDatabase, files: PhotoStore) => {
  const table = makeHairRemovalTable(db);
  const photos = makeRecordPhotos(db, files, 'hair_removal_photo');

  return {
    getSessions: (): Promise<HairRemovalSession[]> => table.read('ORDER BY epoch_day, id'),
    getSessionsOnDay: (day: EpochDay): Promise<HairRemovalSession[]> =>
      table.read('WHERE epoch_day = ? ORDER BY id', [day]),
    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'hair_removal_session', day),

    // The defaults follow the spread so that they replace undefined values. A field left out is
    // passed on as empty, not as unchanged: to change one field of a stored session, hand over the
    // others as well, or a rating of 3 becomes null.
    upsertSession: (given: SessionUpsert): Promise<string> =>
      table.upsert({
        ...given,
        painRating: given.painRating ?? null,
        minutes: given.minutes ?? null,
        provider: given.provider ?? '',
        cost: { ...NO_COST, ...given.cost },
        note: trimOrNull(given.note),
      }),

    // The condition finds the photos through the session's row, so it matches only while that row
    // exists. That is why the deletion is handed over as a callback instead of being run first.
    deleteSession: (id: string): Promise<void> =>
      photos.removeWith(
        'session_id = (SELECT id FROM hair_removal_session WHERE uuid = ?)',
        [id],
        () => table.delete(id),
      ),

    // The join leads from the photo's integer session_id back to the uuid that callers know. An
    // unknown session gives an empty list, not an error.
    getPhotos: (sessionId: string): Promise<HairRemovalPhoto[]> =>
      db.query(
        `SELECT p.uuid AS id, s.uuid AS sessionId, p.file_path AS fileName
         FROM hair_removal_photo p JOIN hair_removal_session s ON s.id = p.session_id
         WHERE s.uuid = ? ORDER BY p.id`,
        [sessionId],
      ),

    async addPhoto(sessionId: string, photo: NormalizedPhoto): Promise<string> {
      const [session] = await db.query<{ id: number }>(
        'SELECT id FROM hair_removal_session WHERE uuid = ?',
        [sessionId],
      );
      // There would be no row id to attach the photo to, so this stops before a file or a photo
      // row is added.
      if (!session) throw new Error(`unknown hair removal session: ${sessionId}`);
      return photos.add({ session_id: session.id }, photo);
    },
    deletePhoto: photos.remove,
  };
};
