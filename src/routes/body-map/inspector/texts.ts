/**
 * Holds the wording for what is shown about one body region, once in English and once in Polish,
 * and picks one of the two when the module loads. Entries with a value in them are functions that
 * expect numbers ready to print.
 */
const en = {
  nothingHere: 'Entries, photos and hair removal sessions for this region appear here.',
  average: (axis: string, value: number) => `Avg ${axis}: ${value}`,
  feelings: 'Dysphoria & euphoria',
  noFeelings: 'No feelings logged here yet.',
  noPhotos: 'No photos tagged with this region yet.',
  hairRemoval: 'Laser & hair removal',
  noHairRemoval: 'No hair removal sessions here yet.',
  pain: (rating: number, max: number) => `Pain ${rating}/${max}`,
};
/**
 * Typed after the English set, so a key missing here or a parameter of another type fails the type
 * check.
 */
const pl: typeof en = {
  nothingHere: 'Tutaj pojawią się wpisy, zdjęcia i sesje depilacji dotyczące tego obszaru.',
  average: (axis, value) => `Średnia ${axis}: ${value}`,
  feelings: 'Dysforia i euforia',
  noFeelings: 'Nie ma tu jeszcze zapisanych odczuć.',
  noPhotos: 'Nie ma jeszcze zdjęć tego obszaru.',
  hairRemoval: 'Laser i depilacja',
  noHairRemoval: 'Nie ma tu jeszcze sesji depilacji.',
  pain: (rating, max) => `Ból ${rating}/${max}`,
};

export const texts = LOCALE === 'pl' ? pl : en;
