const en = {
  chooseTime: 'Choose a time',
  placeholder: '--:--',
  hour: 'Hour',
  minute: 'Minute',
  typedTime: 'Time (HH:MM)',
  useTime: 'Use time',
  clearTime: 'Clear time',
  noSuchTime: 'Enter a time from 00:00 to 23:59.',
};

const pl: typeof en = {
  chooseTime: 'Wybierz godzinę',
  placeholder: '--:--',
  hour: 'Godzina',
  minute: 'Minuta',
  typedTime: 'Godzina (GG:MM)',
  useTime: 'Ustaw godzinę',
  clearTime: 'Wyczyść godzinę',
  noSuchTime: 'Wpisz godzinę od 00:00 do 23:59.',
};

export const timeTexts = LOCALE === 'pl' ? pl : en;
