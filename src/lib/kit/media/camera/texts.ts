/**
 * Holds the camera's wording in English and Polish and picks one when the module loads; a locale
 * other than Polish gets English.
 */
const en = {
  noOutline: "The camera can't open here, so there's no outline to line up with.",
  lineUp: 'Line up with your last photo, shown faintly.',
  firstInPose: 'Your next photo in this pose will show this one faintly.',
  switchCamera: 'Switch camera',
  savePhoto: 'Save photo',
};

/**
 * Typed after the English texts, so a key left out here fails the type check.
 */
const pl: typeof en = {
  noOutline: 'Aparat się tu nie otworzy, więc nie widać poprzedniego zdjęcia do porównania.',
  lineUp: 'Ustaw się jak na ostatnim zdjęciu: widać je delikatnie w tle.',
  firstInPose: 'Przy następnym zdjęciu w tej pozie to będzie delikatnie widoczne w tle.',
  switchCamera: 'Przełącz aparat',
  savePhoto: 'Zapisz zdjęcie',
};

export const cameraTexts = LOCALE === 'pl' ? pl : en;
