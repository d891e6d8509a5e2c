/** Finds the photos and recordings of a Daylio backup, and tells by their bytes what they are. */
import { endingOfAudioBytes, photoFileName } from '../../photos/fileNames.ts';
import { nameBasedUuid } from '../../tables/recordIdentity.ts';
import { DaylioBackupError, readMember, type DaylioAsset } from './backupPayload.ts';
import type { EpochDay } from '../../rules/epochDay.ts';
import type { ZipReader } from './formats/zipReader.ts';

export interface ImportedAttachment {
  readonly kind: 'photo' | 'audio';
  readonly id: string;
  readonly fileName: string;
  /** The day of the entry or milestone that the file belongs to. */
  readonly epochDay: EpochDay;
  read(): Promise<Uint8Array>;
}

/** A single unreadable photo stops the whole import: the person must learn which one it is. */
export class UnreadablePhotoError extends Error {
  override readonly name = 'UnreadablePhotoError';

  constructor(
    readonly epochDay: EpochDay,
    options: ErrorOptions,
  ) {
    super('a photo of the import cannot be read', options);
  }
}

interface Owner extends Pick<ImportedAttachment, 'epochDay'> {
  readonly id: string;
  /** What an error message calls the record. */
  readonly name: string;
}

const SNIFFED_BYTES = 12;

export const makeAttachmentImport = (assets: readonly DaylioAsset[], zip: ZipReader) => {
  const known = new Map(
    assets.filter(({ id, checksum }) => id !== undefined && checksum).map((one) => [one.id!, one]),
  );
  const namesByEnd = Map.groupBy(zip.names, lastPart);
  const leftOut = new Set<number>();

  const findFile = ({ checksum, isAudio }: DaylioAsset) => {
    const folder = isAudio ? 'assets/audio/' : 'assets/photos/';
    return namesByEnd
      .get(lastPart(checksum))
      ?.find((name) => name.startsWith(folder) && name.endsWith(`/${checksum}`));
  };

  return {
    /** Nothing where the file is missing, or can't be shown or played. */
    async find(
      assetId: number,
      owner: Owner,
      kinds: readonly ImportedAttachment['kind'][] = ['photo', 'audio'],
    ): Promise<ImportedAttachment | undefined> {
      const asset = known.get(assetId);
      if (!asset) {
        const problem = `${owner.name} names asset ${assetId}, which the backup has no asset row for`;
        throw new DaylioBackupError('record', problem);
      }
      const kind = asset.isAudio ? 'audio' : 'photo';
      const file = leftOut.has(assetId) ? undefined : findFile(asset);
      const start = file && (await readMember(zip, file, SNIFFED_BYTES));
      const ending =
        start && (asset.isAudio ? audioEnding(start, asset.sourceName) : photoEnding(start));
      if (!file || ending === undefined || !kinds.includes(kind)) {
        leftOut.add(assetId);
        return undefined;
      }
      const id = await nameBasedUuid(['daylio-asset', owner.id, assetId, asset.checksum]);
      return {
        kind,
        id,
        fileName: id + ending,
        epochDay: owner.epochDay,
        read: () => readMember(zip, file),
      };
    },
    leftOutCount: () => leftOut.size,
  };
};

const lastPart = (path: string) => path.slice(path.lastIndexOf('/') + 1);

// Kinds of files, by their first bytes

/** Each byte as the character of its number. */
const asText = (bytes: Uint8Array) => String.fromCharCode(...bytes);

/** All photos become JPEG files, if the browser can read them at all. */
const photoEnding = (start: Uint8Array) =>
  /^(?:....ftypavi[fs]|\xff\xd8\xff|.PNG|GIF8|RIFF....WEBP|BM)/s.test(asText(start))
    ? photoFileName('')
    : undefined;

const AUDIO_ENDINGS = ['.webm', '.m4a', '.3gp', '.aac', '.mp3', '.ogg', '.wav', '.amr'];

const audioEnding = (start: Uint8Array, sourceName: string) => {
  const named = /\.[a-z\d]{2,4}$/i.exec(sourceName)?.[0].toLowerCase();
  return endingOfAudioBytes(start) ?? AUDIO_ENDINGS.find((ending) => ending === named);
};
