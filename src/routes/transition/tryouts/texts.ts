import { plural } from '#lib/messages/plural.ts';
import { undoHint } from '#lib/messages/undoTime.ts';

const en = {
  newTryout: 'New tryout',
  noTryouts: 'No tryouts yet.',
  runningNow: 'Running now',
  ended: 'Ended',

  lastFelt: (felt: string, day: string) => `Last felt ${felt} on ${day}`,
  notFeltYet: 'No felt sense recorded yet',
  daySince: (day: number, start: string) => `Day ${day}, since ${start}`,
  countReadings: (count: number) =>
    `${count} felt-sense ${plural(count, { one: 'reading', other: 'readings' })}`,

  deleteTryout: 'Delete tryout',
  deleteQuestion: 'Delete this tryout?',
  deleteHint: `Its felt-sense history and photos go with it. ${undoHint}`,
};

const pl: typeof en = {
  newTryout: 'Nowa próba',
  noTryouts: 'Nie ma jeszcze prób.',
  runningNow: 'W toku',
  ended: 'Zakończone',

  lastFelt: (felt, day) => `Ostatnie odczucie: ${felt}, ${day}`,
  notFeltYet: 'Jeszcze bez zapisanych odczuć',
  daySince: (day, start) => `Dzień ${day}, od ${start}`,
  countReadings: (count) =>
    `${count} ${plural(count, {
      one: 'zapisane odczucie',
      few: 'zapisane odczucia',
      many: 'zapisanych odczuć',
      other: 'zapisanego odczucia',
    })}`,

  deleteTryout: 'Usuń próbę',
  deleteQuestion: 'Usunąć tę próbę?',
  deleteHint: `Razem z nią znikną zapisane odczucia i zdjęcia. ${undoHint}`,
};

export const texts = LOCALE === 'pl' ? pl : en;
