/*
 * Wording of the trash screen in English and Polish; `texts` is the set that fits `LOCALE`, chosen
 * once when the module loads. The number of days kept comes from the shared constant, so the
 * sentences change along with it.
 */
import { TRASH_RETENTION_DAYS } from '#lib/data/entries/trashAge.ts';
import { plural } from '#lib/messages/plural.ts';

const en = {
  staysFor: `Deleted entries stay here for ${TRASH_RETENTION_DAYS} days before they're gone for good.`,
  // `plural` gives back the words alone, so the number is put in front: 1 makes "1 day left", 30
  // makes "30 days left".
  daysLeft: (count: number) => `${count} ${plural(count, { one: 'day left', other: 'days left' })}`,
  deleteForeverFrom: (date: string) => `Delete the entry from ${date} forever`,
  empty: 'Trash is empty',
  comesHere: `A deleted entry shows up here for ${TRASH_RETENTION_DAYS} days before it's gone for good.`,
  couldNotRead: "Couldn't read the trash",
  unchanged: 'Your entries are unchanged. Try opening Trash again.',
  deleteForeverQuestion: (date: string) => `Delete the entry from ${date} forever?`,
  whatGoes: 'Its photos, recordings, videos and margin notes go with it. This cannot be undone.',
  keepInTrash: 'Keep in Trash',
  deletedForGood: (date: string) => `The entry from ${date} is deleted for good.`,
};
/**
 * Typed by the English set: a key left out here fails the type check.
 */
const pl: typeof en = {
  staysFor: `Usunięte wpisy czekają tu ${TRASH_RETENTION_DAYS} dni, zanim znikną na stałe.`,
  // The verb changes with the number too, so each form is a whole sentence with the count inside
  // it.
  daysLeft: (count) =>
    plural(count, {
      one: `Został ${count} dzień`,
      few: `Zostały ${count} dni`,
      other: `Zostało ${count} dni`,
    }),
  deleteForeverFrom: (date) => `Usuń na zawsze wpis z ${date}`,
  empty: 'Kosz jest pusty',
  comesHere: `Usunięty wpis trafia tutaj na ${TRASH_RETENTION_DAYS} dni, zanim zniknie na stałe.`,
  couldNotRead: 'Nie udało się odczytać kosza',
  unchanged: 'Wpisy pozostały bez zmian. Spróbuj ponownie otworzyć kosz.',
  deleteForeverQuestion: (date) => `Usunąć na zawsze wpis z ${date}?`,
  whatGoes:
    'Razem z nim znikną jego zdjęcia, nagrania, wideo i notatki na marginesie. Tego nie da się cofnąć.',
  keepInTrash: 'Zostaw w koszu',
  deletedForGood: (date) => `Wpis z ${date} jest usunięty na zawsze.`,
};

export const texts = LOCALE === 'pl' ? pl : en;
