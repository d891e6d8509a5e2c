/*
 * Holds the wording of the clinician summary in English and Polish and exports the set that fits
 * LOCALE. The English object sets the shape and the Polish one is typed after it, so a text
 * missing from the Polish set fails the type check. Entries that need a value are functions which
 * take text that is already formatted or joined.
 */
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import type { ClinicianSummarySectionKey } from '#lib/data/health/clinicianSummarySections.ts';

/**
 * The check on sectionTitles demands a title for every section key and refuses others.
 * describeSections depends on it: it compares the number of chosen titles with the number of keys
 * here to say that all are included.
 */
const en = {
  sectionTitles: {
    demographics: 'Personal details',
    regimen: 'Regimen and dosage history',
    exposure: 'Cumulative exposure',
    labs: 'Lab draw timeline',
    sideEffects: 'Side effects and symptoms',
    personalEffects: 'Changes noticed on HRT',
    cycleEvents: 'Cycle events',
    appointmentPrep: screenNames.appointmentPrepList,
    procedures: 'Procedures and recovery',
    finishedAreas: 'Tracking that ended',
  } satisfies Record<ClinicianSummarySectionKey, string>,

  // Adds the full stop itself, so the scope has to come without one: "No sections included"
  // becomes "No sections included. Change".
  change: (scope: string) => `${scope}. Change`,
  range: (start: string, end: string) => `${start} to ${end}`,
  noSections: 'No sections included',
  allSections: 'All sections included',
  someSections: (sections: string) => `Sections: ${sections}`,
  noDrugs: 'No drugs included',
  allDrugs: 'All drugs included',
  someDrugs: (drugs: string) => `Drugs: ${drugs}`,

  preview: 'Preview',
  generated: (date: string) => `Generated ${date}`,

  nothingSaved: 'Generating a summary does not save a copy.',
  sinceLastAppointment: 'Since last appointment',
  pronounsOptional: 'Pronouns (optional)',
  pronounsPlaceholder: 'e.g. she/her, they/them',
  dobOptional: 'Date of birth (optional)',
  dobPlaceholder: 'e.g. 1995-04-12',
  includeSections: 'Include sections',
  drugsIncluded: 'Drugs included',
  drugsHint:
    "Drugs that aren't HRT start switched off. A drug switched off is left out of the regimen, dose log and exposure sections below.",
};

const pl: typeof en = {
  sectionTitles: {
    demographics: 'Dane osobowe',
    regimen: 'Kuracja i historia dawkowania',
    exposure: 'Łączne dawki i czas kuracji',
    labs: 'Wyniki badań w czasie',
    sideEffects: 'Skutki uboczne i objawy',
    personalEffects: 'Zmiany zauważone na HRT',
    cycleEvents: 'Cykl',
    appointmentPrep: screenNames.appointmentPrepList,
    procedures: 'Zabiegi i rekonwalescencja',
    finishedAreas: 'Zakończone śledzenie',
  },

  change: (scope) => `${scope}. Zmień`,
  // Polish needs a word before the first date as well, which is why the whole phrase is one
  // function and not a joining word.
  range: (start, end) => `Od ${start} do ${end}`,
  noSections: 'Bez żadnej sekcji',
  allSections: 'Wszystkie sekcje',
  someSections: (sections) => `Sekcje: ${sections}`,
  noDrugs: 'Bez leków',
  allDrugs: 'Wszystkie leki',
  someDrugs: (drugs) => `Leki: ${drugs}`,

  preview: 'Podgląd',
  generated: (date) => `Utworzono ${date}`,

  nothingSaved: 'Podsumowanie nie zapisuje się w dzienniku.',
  sinceLastAppointment: 'Od ostatniej wizyty',
  pronounsOptional: 'Zaimki (opcjonalnie)',
  pronounsPlaceholder: 'np. ona/jej, oni/ich',
  dobOptional: 'Data urodzenia (opcjonalnie)',
  dobPlaceholder: 'np. 1995-04-12',
  includeSections: 'Sekcje w podsumowaniu',
  drugsIncluded: 'Leki w podsumowaniu',
  drugsHint:
    'Leki spoza HRT są na początku wyłączone. Wyłączonego leku nie ma w kuracji, zapisanych dawkach ani łącznych dawkach poniżej.',
};

/**
 * Chosen once, when the module loads. Any locale other than Polish gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
