import { plural } from '#lib/messages/plural.ts';
import { undoHint } from '#lib/messages/undoTime.ts';

const en = {
  select: 'Select',
  selectPhotos: 'Select photos',
  selectedPhotos: (count: number) => `Selected photos: ${count}`,
  deletePhotos: 'Delete photos',
  deleteCountPhotos: (count: number) => `Delete ${count} photos?`,
  deletedEverywhere: `Deleted photos go from everywhere they appear. ${undoHint}`,
};

const pl: typeof en = {
  select: 'Wybierz',
  selectPhotos: 'Wybierz zdjęcia',
  selectedPhotos: (count) => `Wybrane zdjęcia: ${count}`,
  deletePhotos: 'Usuń zdjęcia',
  deleteCountPhotos: (count) =>
    `Usunąć ${count} ${plural(count, { one: 'zdjęcie', few: 'zdjęcia', many: 'zdjęć', other: 'zdjęcia' })}?`,
  deletedEverywhere: `Usunięte zdjęcia znikną ze wszystkich miejsc, w których są dodane. ${undoHint}`,
};

export const holdSelectTexts = LOCALE === 'pl' ? pl : en;
