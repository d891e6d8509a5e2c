/** Where and how a dose was taken, what became of it, and how a regimen goes on. */
const en = {
  injectionSites: {
    'ventrogluteal-left': 'Ventrogluteal, left',
    'ventrogluteal-right': 'Ventrogluteal, right',
    'dorsogluteal-left': 'Dorsogluteal, left',
    'dorsogluteal-right': 'Dorsogluteal, right',
    'thigh-left': 'Thigh, left',
    'thigh-right': 'Thigh, right',
    'deltoid-left': 'Deltoid, left',
    'deltoid-right': 'Deltoid, right',
    'abdomen-left': 'Abdomen, left',
    'abdomen-right': 'Abdomen, right',
    'loveHandle-left': 'Flank, left',
    'loveHandle-right': 'Flank, right',
  },
  applicationSites: {
    abdomen: 'Abdomen',
    upperArm: 'Upper arm',
    innerArm: 'Inner arm',
    thigh: 'Thigh',
    buttock: 'Buttock',
    shoulder: 'Shoulder',
    back: 'Back',
  },
  doseStatuses: { taken: 'Taken', skipped: 'Skipped', changed: 'Changed' },
  vehicles: { oil: 'Oil', aqueous: 'Aqueous' },
  pauseReasons: { planned: 'Planned', accidental: 'Accidental' },
  regimenIntervals: { daily: 'daily', weekly: 'weekly' },
};

/**
 * Typed as `typeof en`, so a key that is absent here, or that English lacks, fails the type check.
 * The order of keys is not checked, yet it matters for `pauseReasons`: `PAUSE_REASONS` is read
 * from the chosen table with `Object.keys`, so 'planned' has to come before 'accidental' in both
 * languages.
 */
const pl: typeof en = {
  injectionSites: {
    'ventrogluteal-left': 'Pośladek boczny lewy',
    'ventrogluteal-right': 'Pośladek boczny prawy',
    'dorsogluteal-left': 'Pośladek górny lewy',
    'dorsogluteal-right': 'Pośladek górny prawy',
    'thigh-left': 'Udo lewe',
    'thigh-right': 'Udo prawe',
    'deltoid-left': 'Ramię lewe',
    'deltoid-right': 'Ramię prawe',
    'abdomen-left': 'Brzuch, lewa strona',
    'abdomen-right': 'Brzuch, prawa strona',
    'loveHandle-left': 'Bok lewy',
    'loveHandle-right': 'Bok prawy',
  },
  applicationSites: {
    abdomen: 'Brzuch',
    upperArm: 'Ramię',
    innerArm: 'Wewnętrzna strona ramienia',
    thigh: 'Udo',
    buttock: 'Pośladek',
    shoulder: 'Bark',
    back: 'Plecy',
  },
  doseStatuses: { taken: 'Przyjęta', skipped: 'Pominięta', changed: 'Zmieniona' },
  vehicles: { oil: 'Olejowy', aqueous: 'Wodny' },
  pauseReasons: { planned: 'Zaplanowana', accidental: 'Przypadkowa' },
  regimenIntervals: { daily: 'codziennie', weekly: 'co tydzień' },
};

/**
 * Chosen once, when the module loads; a `LOCALE` changed later has no effect until the module is
 * loaded anew. Any value but 'pl' gives English. The key 'thigh-left' thus reads 'Udo lewe' or
 * 'Thigh, left', while the stored key stays the same in both.
 */
export const doseNames = LOCALE === 'pl' ? pl : en;
