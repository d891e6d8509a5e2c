/** The sheet of a regimen, in words. */
import { MAX_DOSES_PER_DAY } from '#lib/data/care/doses/doseSchedule.ts';

const en = {
  newTitle: 'New regimen episode',
  editTitle: 'Edit regimen episode',
  close: 'Close editor',
  allEpisodes: 'All regimen episodes',
  saveFirst: 'Save the regimen first to add a schedule or pause.',

  details: 'Drug regimen details',
  detailsChanged: 'Regimen details have unsaved changes.',
  detailsSaved: 'Regimen details have no unsaved changes.',
  drugExamples: 'e.g. estradiol valerate, testosterone cypionate or sertraline',
  drugClass: 'Drug class',
  drugClassHint: 'Only HRT episodes count towards your HRT start.',
  drugClasses: { hrt: 'HRT', other: 'Other' },
  ester: 'Ester (optional)',
  esterPlaceholder: 'e.g. valerate',
  routePlaceholder: 'e.g. IM',
  intervalPlaceholder: 'e.g. every 2 weeks',
  resumes: (endDate: string) =>
    `The days since ${endDate} will count as days on this drug. If you stopped for a while, add a new episode instead.`,
  endDateHint: "Leave blank while it's ongoing. Ending it doesn't touch episodes for other drugs.",
  doseSince: (date: string) =>
    `This dose will count for the whole episode, from ${date} on. If it changes only now, end this episode and add a new one.`,
  enterDrug: 'Enter a drug name.',
  save: 'Save episode',
  couldNotSave: 'Drug could not be saved. Try again.',
  isSaved: 'Regimen saved.',
  noDosesExpected: 'Without a schedule, no doses are expected.',
  amountsStay: (amounts: string) => `The schedule keeps its own dose amounts: ${amounts}.`,
  rhythmStays: "The schedule hasn't changed: correct it below.",
  countStock:
    'The stock is counted in doses: enter how much you have now, and how many of the new doses one unit holds.',
  todayIsLeft: "Today's doses won't be logged for you: log the ones you take.",
  logsNoSuchRoute: (routes: string) =>
    `Its doses aren't logged for you any more. That works only for these routes: ${routes}.`,
  remindersAreOff: 'Its dose reminders are off. Turn them on in its schedule if you want them.',
  noRemindersYet:
    'Nothing reminds you of its doses yet: save its schedule below if you want to be reminded.',
  otherIsSilent:
    'This drug goes on in another regimen that has no reminders. Turn them on in its schedule if you want them.',
  ownGoesOn: (times: string) =>
    `A reminder of your own for this drug goes on, at ${times}. You can delete it in Reminders.`,
  ownStaysBehind: 'Your own reminder for this drug follows only when you save the schedule below.',
  scheduleStillUnsaved: 'Regimen saved. Schedule changes are still unsaved.',
  othersStillUnsaved: 'Regimen saved. Other draft changes are still unsaved.',

  scheduleHint: "Doses are counted from the episode's start date.",
  scheduleChanged: 'Schedule has unsaved changes.',
  scheduleSaved: 'Schedule has no unsaved changes.',
  noScheduleYet: 'No schedule is saved yet.',
  recurrence: 'Recurrence',
  recurrences: { everyNDays: 'Fixed interval', weekdays: 'Weekdays' },
  everyDays: 'Every (days)',
  days: 'Days',
  dosesPerDay: 'Doses per day',
  remindMe: 'Remind me',
  remindMeHint: "One reminder per dose, on the schedule's days.",
  onlyOnPhone: 'Reminders come only from the Android app, not from this browser.',
  ownReminderMoves: 'Your own reminder for this drug moves here when you save.',
  otherReminders: (times: string) => `Your own reminders for this drug: ${times}.`,
  doseNumber: (number: number) => `Dose ${number}`,
  doseAmounts: 'Dose amounts',
  doseAmountsHint:
    'Optional. One amount for every dose, or several to cycle through, like 2 mg then 1 mg.',
  addAmount: 'Add an amount',
  removeAmount: (number: number) => `Remove amount ${number}`,
  enterDosesPerDay: `Enter a number of doses per day, from 1 to ${MAX_DOSES_PER_DAY}.`,
  enterDays: 'Enter a number of days, at least 1.',
  chooseWeekday: 'Choose at least one weekday.',
  fillAmounts: 'Enter an amount and unit for each scheduled dose, or remove the empty row.',
  enterTimes: 'Each reminder needs a time.',
  enterOtherTime: 'Two reminders have the same time. Choose another one for one of them.',
  logsWithAmounts: 'Once you add a dose amount, the schedule can also log the doses for you.',
  logForMe: 'Log doses from this schedule for me',
  logForMeHint:
    'Changing this switch immediately saves the current schedule and this instruction. Each expected dose is written down as taken at its usual time, unless you log it yourself or mark it skipped. You can undo any of them.',
  scheduleIsSaved: 'Schedule saved.',
  nextDoseDay: (day: string) => `Counted from the start date, the next dose day is ${day}.`,
  lastDoseCounts: 'The last dose you logged already counts for that day.',
  skippedDoseCounts: 'The dose you skipped counts for that day. If you take one then, log it.',
  onlyOneIsLogged:
    'The dose before it is so close that only one of the two is logged for you. If you take both, log both.',
  logsForYou: 'Schedule saved. Automatic logging is on.',
  logsNoMore: 'Schedule saved. Automatic logging is off.',
  couldNotSaveSchedule:
    'Schedule could not be saved. Your changes are still here. Try the schedule action again.',

  pauses: 'Pauses',
  pausesHint:
    'No doses are expected during a pause. Adding or removing a pause saves straight away.',
  addPause: 'Add a pause',
  pauseEndHint: 'Leave empty if the pause is still going.',
  pauseRemindersGoOn:
    'Reminders keep coming during a pause. You can switch them off in the schedule.',
  reason: 'Reason',
  stillGoing: 'still going',
  choosePauseStart: 'Choose a start date for the pause.',
  pauseSaved: 'Pause saved.',
  endPause: 'End the pause',
  pauseEnded: 'Pause ended. Doses are expected again from today on.',
  wasOverSooner: 'If it was over sooner, delete it and add it again with its last day.',
  couldNotEndPause: 'Pause could not be ended. Try again.',
  otherPauseGoesOn: 'Another pause goes on after that. If it is over, delete it.',
  couldNotSavePause: 'Pause could not be saved. Your changes are still here. Try Add pause again.',
  deletePause: 'Delete pause',
  deletePauseStarting: (from: string) => `Delete the pause starting ${from}`,
  deletePauseQuestion: (from: string) => `Delete the pause starting ${from}?`,
  deletePauseHint: 'Doses scheduled in those days are expected again.',
  pauseIsOver:
    'If the pause is over, first add it once more with its last day. Then those days stay paused. If it was a mistake, log the doses that are missing.',
  pauseRemoved: 'Pause removed.',
  couldNotRemovePause: 'Pause could not be removed. Try removing it again.',

  endToday: 'End this episode today',
  endHint: 'Ending the regimen saves straight away.',
  ended: 'Drug regimen ended.',
  couldNotEnd: 'Regimen could not be ended. Try again.',

  addedByMistake: 'Added by mistake?',
  hideHint:
    'Hiding it takes it out of Meds and the clinician summary, with the doses that its schedule logged for you. Doses you logged yourself stay in the summary.',
  hide: 'Hide regimen',
  hidden: (drug: string) => `${drug} hidden.`,
  shownAgain: (drug: string) => `${drug} is back in the regimen.`,
  couldNotUndoHiding: "Couldn't undo that. It stays hidden.",
};

const pl: typeof en = {
  newTitle: 'Nowa kuracja',
  editTitle: 'Edytuj kurację',
  close: 'Zamknij edytor',
  allEpisodes: 'Wszystkie kuracje',
  saveFirst: 'Najpierw zapisz kurację, potem dodasz harmonogram albo przerwę.',

  details: 'Szczegóły kuracji',
  detailsChanged: 'W szczegółach kuracji są niezapisane zmiany.',
  detailsSaved: 'W szczegółach kuracji nie ma niezapisanych zmian.',
  drugExamples: 'np. walerianian estradiolu, cypionian testosteronu albo sertralina',
  drugClass: 'Rodzaj leku',
  drugClassHint: 'Do początku HRT liczą się tylko kuracje HRT.',
  drugClasses: { hrt: 'HRT', other: 'Inny' },
  ester: 'Ester (opcjonalnie)',
  esterPlaceholder: 'np. walerianian',
  routePlaceholder: 'np. domięśniowo',
  intervalPlaceholder: 'np. co 2 tygodnie',
  resumes: (endDate) =>
    `Dni od ${endDate} będą się liczyć jako dni przyjmowania. Jeśli była przerwa, dodaj zamiast tego nową kurację.`,
  endDateHint:
    'Zostaw puste, dopóki kuracja trwa. Jej zakończenie nie zmienia kuracji z innymi lekami.',
  doseSince: (date) =>
    `Ta dawka obejmie całą kurację, od ${date}. Jeśli zmienia się dopiero teraz, zakończ tę kurację i dodaj nową.`,
  enterDrug: 'Wpisz nazwę leku.',
  save: 'Zapisz kurację',
  couldNotSave: 'Nie udało się zapisać leku. Spróbuj ponownie.',
  isSaved: 'Zapisano kurację.',
  noDosesExpected: 'Bez harmonogramu aplikacja nie oczekuje żadnych dawek.',
  amountsStay: (amounts) => `W harmonogramie zostają jego własne wielkości dawek: ${amounts}.`,
  rhythmStays: 'Harmonogram się nie zmienił: popraw go poniżej.',
  countStock:
    'Zapas liczy się w dawkach: wpisz, ile masz teraz i ile nowych dawek jest w jednej sztuce.',
  todayIsLeft: 'Dzisiejsze dawki nie zapiszą się same: zapisz te, które przyjmujesz.',
  logsNoSuchRoute: (routes) =>
    `Dawki nie będą się już zapisywać same. To działa tylko przy tych sposobach podania: ${routes}.`,
  remindersAreOff:
    'Przypomnienia o dawkach są wyłączone. Jeśli ich chcesz, włącz je w harmonogramie.',
  noRemindersYet:
    'O dawkach nic jeszcze nie przypomina: jeśli chcesz przypomnień, zapisz poniżej harmonogram.',
  otherIsSilent:
    'Ten lek należy też do innej kuracji, która nie ma przypomnień. Jeśli ich chcesz, włącz je w jej harmonogramie.',
  ownGoesOn: (times) =>
    `Twoje własne przypomnienie o tym leku wciąż przychodzi: ${times}. Możesz je usunąć w Przypomnieniach.`,
  ownStaysBehind:
    'Twoje własne przypomnienie o tym leku dostosuje się dopiero, gdy zapiszesz poniżej harmonogram.',
  scheduleStillUnsaved: 'Zapisano kurację. Zmiany w harmonogramie nadal nie są zapisane.',
  othersStillUnsaved: 'Zapisano kurację. Pozostałe zmiany nadal nie są zapisane.',

  scheduleHint: 'Dawki liczą się od daty początkowej kuracji.',
  scheduleChanged: 'W harmonogramie są niezapisane zmiany.',
  scheduleSaved: 'W harmonogramie nie ma niezapisanych zmian.',
  noScheduleYet: 'Nie ma jeszcze zapisanego harmonogramu.',
  recurrence: 'Powtarzanie',
  recurrences: { everyNDays: 'Stały odstęp', weekdays: 'Dni tygodnia' },
  everyDays: 'Co ile dni',
  days: 'Dni',
  dosesPerDay: 'Dawki na dzień',
  remindMe: 'Przypominaj mi',
  remindMeHint: 'Jedno przypomnienie na dawkę, w dni z harmonogramu.',
  onlyOnPhone:
    'Przypomnienia wysyła tylko aplikacja na Androida. Ta przeglądarka nie przypomni o dawce.',
  ownReminderMoves: 'Twoje własne przypomnienie o tym leku po zapisaniu przeniesie się tutaj.',
  otherReminders: (times) => `Twoje własne przypomnienia o tym leku: ${times}.`,
  doseNumber: (number) => `Dawka ${number}`,
  doseAmounts: 'Wielkość dawek',
  doseAmountsHint:
    'Opcjonalnie. Jedna wielkość dla każdej dawki albo kilka na zmianę, np. 2 mg, potem 1 mg.',
  addAmount: 'Dodaj wielkość dawki',
  removeAmount: (number) => `Usuń wielkość dawki ${number}`,
  enterDosesPerDay: `Wpisz liczbę dawek na dzień, od 1 do ${MAX_DOSES_PER_DAY}.`,
  enterDays: 'Wpisz liczbę dni, co najmniej 1.',
  chooseWeekday: 'Wybierz co najmniej jeden dzień tygodnia.',
  fillAmounts: 'Wpisz wielkość i jednostkę każdej dawki albo usuń pusty wiersz.',
  enterTimes: 'Każde przypomnienie musi mieć godzinę.',
  enterOtherTime: 'Dwa przypomnienia mają tę samą godzinę. Zmień jedną z nich.',
  logsWithAmounts: 'Po dodaniu wielkości dawki harmonogram może też zapisywać dawki za ciebie.',
  logForMe: 'Zapisuj za mnie dawki z tego harmonogramu',
  logForMeHint:
    'Zmiana tego przełącznika od razu zapisuje obecny harmonogram razem z tym poleceniem. Każda oczekiwana dawka zostaje zapisana jako przyjęta o zwykłej porze, o ile wcześniej jej nie zapiszesz albo nie oznaczysz jako pominiętej. Każdy taki zapis możesz cofnąć.',
  scheduleIsSaved: 'Zapisano harmonogram.',
  nextDoseDay: (day) => `Licząc od daty rozpoczęcia, najbliższy dzień dawki to ${day}.`,
  lastDoseCounts: 'Ostatnia zapisana dawka liczy się już na ten dzień.',
  skippedDoseCounts:
    'Na ten dzień liczy się pominięta dawka. Jeśli przyjmiesz wtedy dawkę, zapisz ją.',
  onlyOneIsLogged:
    'Poprzednia dawka wypada tak blisko, że sama zapisze się tylko jedna z tych dwóch. Jeśli przyjmujesz obie, zapisz obie.',
  logsForYou: 'Zapisano harmonogram. Dawki będą się zapisywać same.',
  logsNoMore: 'Zapisano harmonogram. Dawki nie będą się już zapisywać same.',
  couldNotSaveSchedule:
    'Nie udało się zapisać harmonogramu. Zmiany nie przepadły. Spróbuj ponownie.',

  pauses: 'Przerwy',
  pausesHint:
    'W czasie przerwy nie są oczekiwane żadne dawki. Dodanie i usunięcie przerwy zapisuje się od razu.',
  addPause: 'Dodaj przerwę',
  pauseEndHint: 'Zostaw puste, jeśli przerwa wciąż trwa.',
  pauseRemindersGoOn:
    'W czasie przerwy przypomnienia dalej przychodzą. Możesz je wyłączyć w harmonogramie.',
  reason: 'Powód',
  stillGoing: 'wciąż trwa',
  choosePauseStart: 'Wybierz datę początku przerwy.',
  pauseSaved: 'Zapisano przerwę.',
  endPause: 'Zakończ przerwę',
  pauseEnded: 'Zakończono przerwę. Od dziś dawki są znów oczekiwane.',
  wasOverSooner:
    'Jeśli skończyła się wcześniej, usuń ją i dodaj jeszcze raz, podając jej prawdziwy ostatni dzień.',
  couldNotEndPause: 'Nie udało się zakończyć przerwy. Spróbuj ponownie.',
  otherPauseGoesOn: 'Inna przerwa trwa dłużej. Jeśli już się skończyła, usuń ją.',
  couldNotSavePause: 'Nie udało się zapisać przerwy. Zmiany nie przepadły. Spróbuj ponownie.',
  deletePause: 'Usuń przerwę',
  deletePauseStarting: (from) => `Usuń przerwę od ${from}`,
  deletePauseQuestion: (from) => `Usunąć przerwę od ${from}?`,
  deletePauseHint: 'Dawki zaplanowane na te dni będą znów oczekiwane.',
  pauseIsOver:
    'Jeśli przerwa się skończyła, najpierw dodaj ją jeszcze raz, z datą końca. Wtedy te dni pozostaną przerwą. Jeśli była pomyłką, zapisz dawki, których brakuje.',
  pauseRemoved: 'Usunięto przerwę.',
  couldNotRemovePause: 'Nie udało się usunąć przerwy. Spróbuj ponownie.',

  endToday: 'Zakończ tę kurację dzisiaj',
  endHint: 'Zakończenie kuracji zapisuje się od razu.',
  ended: 'Zakończono kurację.',
  couldNotEnd: 'Nie udało się zakończyć kuracji. Spróbuj ponownie.',

  addedByMistake: 'Dodano przez pomyłkę?',
  hideHint:
    'Ukryta kuracja znika z ekranu „Leki” i z podsumowania na wizytę, razem z dawkami, które zapisał za ciebie jej harmonogram. Twoje własne zapisy dawek zostają w podsumowaniu.',
  hide: 'Ukryj kurację',
  hidden: (drug) => `Ukryto: ${drug}.`,
  shownAgain: (drug) => `Przywrócono: ${drug}.`,
  couldNotUndoHiding: 'Nie udało się tego cofnąć. Kuracja zostaje ukryta.',
};

export const regimenTexts = LOCALE === 'pl' ? pl : en;
