const en = {
  whatTheySaid: 'What they said',
  previous: 'Previous',
  next: 'Next',
  doneWriteUp: 'Done, write it up',
  chooseAppointment: 'Choose the appointment',
  whichAppointment: 'Which appointment is this?',
  noQuestions: 'No questions on your list yet',
  openPrepList: 'Open the prep list',
};

const pl: typeof en = {
  whatTheySaid: 'Odpowiedź',
  previous: 'Poprzednie',
  next: 'Następne',
  doneWriteUp: 'Gotowe, opisz wizytę',
  chooseAppointment: 'Wybierz wizytę',
  whichAppointment: 'Która to wizyta?',
  noQuestions: 'Na twojej liście nie ma jeszcze pytań',
  openPrepList: 'Otwórz listę pytań',
};

export const texts = LOCALE === 'pl' ? pl : en;
