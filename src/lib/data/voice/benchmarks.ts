/**
 * Measurements of the voice that can be compared over years: a passage read aloud, a held vowel, and
 * the figures worked out from them. They are written once and never changed.
 */
import { removeUnclaimedRecordingFiles, withNewFiles } from '../photos/fileClaims.ts';
import { storeRecordingFile } from '../photos/mediaRows.ts';
import { lastDayOnOrBefore, makeUuidTable, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs } from '../tables/recordIdentity.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { PhotoStore } from '../photos/photoStore.ts';

/** Figures of another version of the analysis may not compare with these. */
export const VOICE_ANALYZER_VERSION = 3;

/** Stands for "no rate", since the column can't be empty. Older versions skip it: nobody reads so fast. */
const NO_RATE = 9999;

interface VoiceFigures {
  readonly f0MedianHz: number;
  readonly f0P10Hz: number;
  readonly f0P90Hz: number;
  readonly semitoneSd: number;
  /** Null where the reading was cut off. */
  readonly wordsPerMinute: number | null;
  readonly f1Hz: number | null;
  readonly f2Hz: number | null;
  readonly snrDb: number | null;
}

interface VoiceDetails {
  readonly note: string | null;
  /** As `track.ts` writes it. */
  readonly pitchTrack: string | null;
  /** Some figures compare only between recordings made with the same device. */
  readonly captureChain: string | null;
  readonly resonanceScale: number | null;
}

export interface VoiceBenchmark extends VoiceFigures, VoiceDetails {
  readonly id: string;
  readonly epochDay: EpochDay;
  readonly timestamp: number;
  readonly passageKey: string;
  readonly passageFileName: string;
  readonly vowelFileName: string | null;
}

export interface MeasuredVoice extends VoiceFigures, Partial<VoiceDetails> {
  readonly epochDay: EpochDay;
  readonly passageKey: string;
  readonly passageAudio: Uint8Array;
  readonly vowelAudio?: Uint8Array;
}

const NO_DETAILS: VoiceDetails = {
  note: null,
  pitchTrack: null,
  captureChain: null,
  resonanceScale: null,
};

export const makeVoiceBenchmarksArea = (db: JournalDatabase, files: PhotoStore) => {
  const table = makeUuidTable<Omit<VoiceBenchmark, 'id'>>(db, {
    table: 'voice_benchmark',
    columns: {
      epochDay: 'epoch_day',
      timestamp: 'timestamp',
      passageKey: 'passage_key',
      passageFileName: 'passage_file_path',
      vowelFileName: 'vowel_file_path',
      f0MedianHz: 'f0_median_hz',
      f0P10Hz: 'f0_p10_hz',
      f0P90Hz: 'f0_p90_hz',
      semitoneSd: 'semitone_sd',
      wordsPerMinute: {
        names: ['words_per_minute'],
        write: (rate) => [rate ?? NO_RATE],
        read: ({ words_per_minute: rate }) => (rate === NO_RATE ? null : (rate as number)),
      },
      f1Hz: 'f1_hz',
      f2Hz: 'f2_hz',
      snrDb: 'snr_db',
      note: 'note',
      pitchTrack: 'pitch_track',
      captureChain: 'capture_chain',
      resonanceScale: {
        names: ['resonance_scale', 'analyzer_version'],
        write: (scale) => [scale, VOICE_ANALYZER_VERSION],
        read: (row) => row.resonance_scale as number | null,
      },
    },
  });

  return {
    getBenchmarks: (): Promise<VoiceBenchmark[]> => table.read('ORDER BY epoch_day, id'),
    getBenchmarksOnDay: (day: EpochDay): Promise<VoiceBenchmark[]> =>
      table.read('WHERE epoch_day = ? ORDER BY id', [day]),
    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'voice_benchmark', day),

    saveBenchmark: ({ passageAudio, vowelAudio, ...measured }: MeasuredVoice): Promise<string> =>
      withNewFiles(db, files, async (store) => {
        const passage = await storeRecordingFile(store, passageAudio);
        const vowel = vowelAudio && (await storeRecordingFile(store, vowelAudio));
        return table.upsert({
          ...NO_DETAILS,
          ...measured,
          timestamp: nowMs(),
          passageFileName: passage.fileName,
          vowelFileName: vowel?.fileName ?? null,
        });
      }),

    async deleteBenchmark(id: string) {
      const [benchmark] = await table.read('WHERE uuid = ?', [id]);
      if (!benchmark) return;
      await table.delete(id);
      const { passageFileName, vowelFileName } = benchmark;
      const recordings = [passageFileName, vowelFileName].filter((name) => name !== null);
      await removeUnclaimedRecordingFiles(
        db,
        files,
        recordings.map((name) => ({ file_path: name })),
      );
    },
  };
};
