/**
 * Texts about reminders in English and Polish, of which one set is picked when the module loads.
 * `pl` is typed as `typeof en`, so a key that is missing there fails to compile. Nearly all
 * entries are functions that set a drug name or a count into a whole sentence, which lets each
 * language keep its own word order.
 */
const en = {
  // `index` counts from 1: the caller adds one to the position among the day's times, so 20:00
  // after 08:00 gives "Dose 2 of 2 a day".
  doseOfDay: (index: number, count: number) => `Dose ${index} of ${count} a day`,
  timeToReorder: (drug: string) => `Time to reorder: ${drug}`,

  taken: (drug: string) => `${drug} logged as taken, from your reminder.`,
  skipped: (drug: string) => `${drug} logged as skipped, from your reminder.`,
  already: (drug: string) => `${drug} was already logged for that day.`,
  nothingDue: (drug: string) => `No ${drug} dose was due that day, so the skip wasn't logged.`,
  noRegimen: (drug: string) => `Nothing logged: ${drug} has no running regimen.`,
  multipleRegimens: (drug: string) =>
    `Nothing logged: ${drug} has more than one running regimen. Log it in the dose log.`,
  changedRegimen: (drug: string) =>
    `Nothing logged: that reminder may be for your earlier ${drug} regimen. Log it in the dose log.`,
  open: 'Open',
};

const pl: typeof en = {
  doseOfDay: (index, count) => `Dawka ${index} z ${count} w ciągu dnia`,
  timeToReorder: (drug) => `Czas zamówić: ${drug}`,

  // With the drug's name before a colon, the Polish sentence needs no case ending on it.
  taken: (drug) => `${drug}: dawka z przypomnienia zapisana jako przyjęta.`,
  skipped: (drug) => `${drug}: dawka z przypomnienia zapisana jako pominięta.`,
  already: (drug) => `${drug}: dawka z tego dnia była już zapisana.`,
  nothingDue: (drug) =>
    `${drug}: na ten dzień nie przypadała żadna dawka, więc nie zapisano pominięcia.`,
  noRegimen: (drug) => `Nic nie zapisano. ${drug}: nie trwa żadna kuracja.`,
  multipleRegimens: (drug) =>
    `Nic nie zapisano. ${drug}: trwa więcej niż jedna kuracja. Dodaj dawkę na ekranie „Zapisane dawki”.`,
  changedRegimen: (drug) =>
    `Nic nie zapisano. ${drug}: to przypomnienie może dotyczyć poprzedniej kuracji. Dodaj dawkę na ekranie „Zapisane dawki”.`,
  open: 'Otwórz',
};

export const reminderMessages = LOCALE === 'pl' ? pl : en;
