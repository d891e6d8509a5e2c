import { plural } from '#lib/messages/plural.ts';
import type { CareMarkKind } from './careRail.ts';

const en = {
  rail: 'Doses, draws and stock',
  marks: {
    labDraw: 'Lab draw',
    lastDose: 'Last dose',
    today: 'Today',
    nextDose: 'Next dose',
    runOut: 'Runs out',
    reorder: 'Reorder day',
  } satisfies Record<CareMarkKind, string>,
  beyondSpan: 'outside the range this line shows',

  takingSince: (date: string) => `Taking since ${date}`,
  lastDose: (date: string) => `Last dose ${date}`,
  nextDose: (date: string) => `Next dose ${date}`,
  waitingDose: (date: string) => `The dose of ${date} will be logged for you`,
  total: (amount: string, route: string, days: number) =>
    `${amount} ${route} in the last ${days} days`,
  hasSuccessor:
    'Another regimen of this drug runs beside this one, and both count. If this one is over or was entered twice, end or hide it.',

  labsAndStock: 'Labs and stock',
  stockOf: (drug: string, left: string) => `${drug}, ${left}`,
  nothingCounted: 'Nothing counted yet',
  clinicianSummary: 'Clinician visit summary',
  summaryHolds: (start: string, sections: number) =>
    `${start} to today, ${sections} ${plural(sections, { one: 'section', other: 'sections' })}`,
};

const pl: typeof en = {
  rail: 'Dawki, badania i zapas',
  marks: {
    labDraw: 'Badanie',
    lastDose: 'Ostatnia dawka',
    today: 'Dzisiaj',
    nextDose: 'Następna dawka',
    runOut: 'Koniec zapasu',
    reorder: 'Czas zamówić',
  },
  beyondSpan: 'poza zakresem tej osi',

  takingSince: (date) => `Przyjmowanie od ${date}`,
  lastDose: (date) => `Ostatnia dawka: ${date}`,
  nextDose: (date) => `Następna dawka: ${date}`,
  waitingDose: (date) => `Dawka z tego dnia zapisze się sama: ${date}`,
  total: (amount, route, days) => `${amount} (${route}) w ciągu ostatnich ${days} dni`,
  hasSuccessor:
    'Obok trwa druga kuracja tym lekiem i liczą się obie. Jeśli ta już się skończyła albo jest wpisana podwójnie, zakończ ją lub ukryj.',

  labsAndStock: 'Badania i zapas',
  stockOf: (drug, left) => `${drug} · ${left}`,
  nothingCounted: 'Nic jeszcze nie policzono',
  clinicianSummary: 'Podsumowanie na wizytę',
  summaryHolds: (start, sections) =>
    `od ${start} do dzisiaj, ${sections} ${plural(sections, { one: 'część', few: 'części', other: 'części' })}`,
};

export const texts = LOCALE === 'pl' ? pl : en;
