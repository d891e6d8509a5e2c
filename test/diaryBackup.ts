/** A backup of the other diary that people bring along, with a little of everything in it. */
import { makeZipFile } from './zipFile.ts';

const utf8 = (text: string) => new TextEncoder().encode(text);
/**
 * `btoa` takes only characters up to 255, so the JSON is turned into UTF-8 bytes first, one
 * character for each. A text of 160 characters is wrapped into lines of 76, 76 and 8.
 */
const base64 = (value: unknown) =>
  btoa(Array.from(utf8(JSON.stringify(value)), (byte) => String.fromCharCode(byte)).join(''))
    // As some programs wrap it.
    .replace(/.{76}/g, '$&\r\n');

/**
 * What is passed in wins over the defaults, so a test names only the fields it cares about.
 */
export const entryOfDiary = (more: object = {}) => ({
  id: 1,
  year: 2024,
  month: 11,
  day: 24,
  hour: 7,
  minute: 5,
  mood: 10,
  ...more,
});

/**
 * The records refer to each other by id, and many are edge cases: tags 1 and 3 differ only in
 * case, tag 5 and mood 11 have empty names, and the first entry chooses a scale value whose text
 * is empty. Asset 1 is listed twice in that entry, and used again by the second entry and a
 * milestone. Change an id only together with what points to it.
 */
export const diary = {
  version: 15,
  metadata: { platform: 'android' },
  customMoods: [
    { id: 10, mood_group_id: 1, custom_name: 'Sunny' },
    { id: 11, mood_group_id: 4, custom_name: '' },
  ],
  tag_groups: [{ id: 1, name: 'Hobbies' }],
  tags: [
    { id: 1, name: 'Knitting', id_tag_group: 1 },
    // Its group is gone, but the journal has such a tag.
    { id: 2, name: 'zakupy', id_tag_group: 9 },
    { id: 3, name: 'KNITTING', id_tag_group: -1 },
    { id: 4, name: 'Zoo', id_tag_group: -1 },
    { id: 5, name: '' },
  ],
  scales: [
    {
      id: 7,
      name: 'Sleep',
      text_scale: { values: [{ id: 70, value: 'bad' }, { id: 71 }, { id: 72, value: '' }] },
    },
    { id: 8, name: 'Steps', text_scale: { values: [{ id: 80 }] } },
  ],
  dayEntries: [
    entryOfDiary({
      note_title: 'Eve',
      note: '<p>snow &amp; tea</p>',
      tags: [1, 2, 3, 5],
      scaleValues: [{ id_scale: 7, id_text_scale_value: 72 }],
      assets: [1, 2, 3, 1],
      isFavorite: true,
    }),
    entryOfDiary({ id: 2, hour: 9, mood: 0, assets: [1] }),
  ],
  milestones: [
    { id: 1, name: 'First dose', year: 2023, month: 12, day: 1, isAnniversary: true, assetId: 1 },
    { id: 2, name: 'Mum', year: 1955, month: 1, day: 1 },
  ],
  assets: [
    { id: 1, checksum: 'ab/cd/picture' },
    { id: 2, checksum: 'voice', type: 2, android_metadata: '{"Name":"memo.M4A"}' },
    { id: 3, checksum: 'heic' },
  ],
  goals: [{}, {}],
  moodIconsPackId: 1,
  pin: '1234',
};

/**
 * `changes` replaces whole top-level fields: passing `tags` drops the tags above. The file paths
 * end in the checksums of the assets, so these have to change together. `picture` stands for asset
 * 1 and by default has only the first bytes of a JPEG; the voice file holds plain text instead of
 * sound.
 */
export const makeDiaryBackup = (
  changes: object = {},
  picture: Uint8Array = new Uint8Array([0xff, 0xd8, 0xff, 1]),
) =>
  makeZipFile([
    ['/backup.daylio', base64({ ...diary, ...changes })],
    ['assets/photos/2024/ab/cd/picture', picture],
    ['assets/photos/2024/heic', '\0\0\0\x18ftypheic'],
    ['assets/audio/voice', 'nobody knows'],
  ]);
