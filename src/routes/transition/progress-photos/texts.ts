/*
 * Holds the words of the progress photos screen in English and Polish, and exports the one set
 * that `LOCALE` picks when the module loads. The English object sets the shape: the Polish one is
 * typed after it, so a key missing there fails the type check. Words that take a name, a date or a
 * count are functions, and put in what they are given as it stands, so callers pass finished
 * labels.
 */
import { plural } from '#lib/messages/plural.ts';

const en = {
  noneYet: 'No progress photos yet',
  samePose: 'Take a photo in the same pose now and then.',
  nothingInPose: 'Nothing in this pose yet.',
  photoOf: (pose: string) => `${pose} photo`,
  deletePhoto: 'Delete progress photo',
  goesFromPhotos: 'It goes from Photos too.',

  pose: 'Pose',
  poses: 'Poses',
  editPoses: 'Edit poses',
  poseNames: { front: 'Front', side: 'Side', back: 'Back', hair: 'Hair' } as Record<string, string>,
  hidden: 'hidden',
  newPose: 'New pose',
  addPose: 'Add pose',
  // The same words as `rename` in English, but not in Polish, so the two keys can't be merged.
  newNameOf: (pose: string) => `Rename ${pose}`,
  saveName: 'Save name',
  rename: (pose: string) => `Rename ${pose}`,
  show: (pose: string) => `Show ${pose}`,
  hide: (pose: string) => `Hide ${pose}`,
  delete: (pose: string) => `Delete ${pose}`,
  deletePose: 'Delete pose',
  // A count of 1 gives "its photo" without a number, 3 gives "its 3 photos".
  deletePoseQuestion: (pose: string, count: number) =>
    `Delete ${pose} and its ${plural(count, { one: 'photo', other: `${count} photos` })}?`,

  browse: 'Browse',
  compare: 'Compare',
  selectedOfTwo: (count: number) => `Selected: ${count}/2`,
  removeToChoose: 'Remove a photo to choose another.',
  remove: 'Remove',
  removeFromComparison: (photo: string) => `Remove from comparison: ${photo}`,
  noLongerThere: 'Selected photo is no longer available.',
  photoFrom: (date: string) => `Photo from ${date}`,
  divider: 'Comparison divider',
  shareOfEarlier: (percent: number) => `${percent}% from the earlier photo`,
  cropped: 'Both photos are cropped to fit this frame. The originals are unchanged.',
};

const pl: typeof en = {
  noneYet: 'Nie ma jeszcze zdjęć postępów',
  samePose: 'Zrób co jakiś czas zdjęcie w tej samej pozie.',
  nothingInPose: 'W tej pozie nie ma jeszcze zdjęć.',
  photoOf: (pose) => `Zdjęcie: ${pose}`,
  deletePhoto: 'Usuń zdjęcie postępów',
  goesFromPhotos: 'Zniknie też z ekranu Zdjęcia.',

  pose: 'Poza',
  poses: 'Pozy',
  editPoses: 'Edytuj pozy',
  poseNames: { front: 'Przód', side: 'Bok', back: 'Tył', hair: 'Włosy' },
  hidden: 'ukryta',
  newPose: 'Nowa poza',
  addPose: 'Dodaj pozę',
  // The name follows a colon, here and in the labels below, so that it needn't be declined.
  newNameOf: (pose) => `Nowa nazwa: ${pose}`,
  saveName: 'Zapisz nazwę',
  rename: (pose) => `Zmień nazwę: ${pose}`,
  show: (pose) => `Pokaż: ${pose}`,
  hide: (pose) => `Ukryj: ${pose}`,
  delete: (pose) => `Usuń: ${pose}`,
  deletePose: 'Usuń pozę',
  // Polish needs more forms than English: 1 zdjęcie, 3 zdjęcia, 5 zdjęć. `other` is for fractions.
  deletePoseQuestion: (pose, count) => {
    const photos = plural(count, {
      one: 'zdjęcie',
      few: `${count} zdjęcia`,
      many: `${count} zdjęć`,
      other: `${count} zdjęcia`,
    });
    return `Usunąć pozę ${pose} i jej ${photos}?`;
  },

  browse: 'Przeglądaj',
  compare: 'Porównaj',
  selectedOfTwo: (count) => `Wybrane: ${count}/2`,
  removeToChoose: 'Odznacz jedno zdjęcie, żeby wybrać inne.',
  remove: 'Odznacz',
  removeFromComparison: (photo) => `Odznacz w porównaniu: ${photo}`,
  noLongerThere: 'Wybrane zdjęcie nie jest już dostępne.',
  photoFrom: (date) => `Zdjęcie z dnia ${date}`,
  divider: 'Granica między zdjęciami',
  shareOfEarlier: (percent) => `${percent}% wcześniejszego zdjęcia`,
  cropped: 'Oba zdjęcia są przycięte do tej ramki. Oryginały pozostają bez zmian.',
};

/**
 * Any locale but `pl` gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
