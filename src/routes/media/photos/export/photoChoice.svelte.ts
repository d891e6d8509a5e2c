/** Which photos go into the file: a span of days, one kind, and not those that were tapped away. */
import { page } from '$app/state';
import { epochDayFromIsoDate, isoDateOfEpochDay, makeDayRange } from '#lib/data/rules/epochDay.ts';
import { canRecordTimelapse } from '#lib/media/export/timelapse.ts';
import {
  filterPhotosByChip,
  listPhotoChips,
  parsePhotoChip,
} from '#lib/media/library/photoChips.ts';
import { filterPhotosInRange, getPhotoRange } from './photoRange.ts';
import type { LibraryPhoto } from '#lib/data/photos/photoLibrary.ts';
import type { ExportOutput } from '#lib/media/export/exportRun.ts';

export class PhotoChoice {
  start = $state('');
  end = $state('');
  /** Ids, also of photos that are out of sight for now. */
  #leftOut = $state.raw<readonly string[]>([]);

  readonly canRecord = canRecordTimelapse();
  output = $state<ExportOutput>('collage');

  readonly #read: () => readonly LibraryPhoto[];
  readonly photos = $derived.by(() => this.#read().filter(({ source }) => source !== 'video'));
  readonly #range = $derived(
    makeDayRange(epochDayFromIsoDate(this.start), epochDayFromIsoDate(this.end)),
  );
  readonly hasRange = $derived(this.#range !== undefined);
  readonly #inRange = $derived(this.#range ? filterPhotosInRange(this.photos, this.#range) : []);
  readonly chips = $derived(listPhotoChips(this.#inRange));
  readonly chip = $derived(parsePhotoChip(page.url.searchParams.get('source'), this.chips));
  readonly offered = $derived(filterPhotosByChip(this.#inRange, this.chip));
  readonly chosen = $derived(this.offered.filter(({ id }) => !this.#leftOut.includes(id)));
  /** Tells whether a finished file is still the one that is asked for. */
  readonly key = $derived(`${this.output}:${this.chosen.map(({ id }) => id).join()}`);

  constructor(read: () => readonly LibraryPhoto[]) {
    this.#read = read;
    if (this.canRecord && page.url.searchParams.get('output') === 'timelapse') {
      this.output = 'timelapse';
    }
    // From the first photo to the last, also after a day was cleared.
    $effect(() => {
      const all = getPhotoRange(this.photos);
      if (!all || (this.start && this.end)) return;
      this.start = isoDateOfEpochDay(all.start);
      this.end = isoDateOfEpochDay(all.end);
    });
  }

  has(id: string) {
    return !this.#leftOut.includes(id);
  }

  toggle(id: string) {
    this.#leftOut = this.has(id)
      ? [...this.#leftOut, id]
      : this.#leftOut.filter((leftOut) => leftOut !== id);
  }
}
