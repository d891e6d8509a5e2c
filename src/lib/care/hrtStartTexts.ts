const en = {
  title: 'HRT start',
  none: 'Set a date or add an HRT episode',
  setByYou: (date: string) => `${date}, set by you`,
  fromMilestone: (date: string) => `From your HRT start milestone, ${date}`,
  fromEpisode: (date: string) => `From your first HRT episode, ${date}`,
  clear: 'Clear',
  changeHint:
    "Changes you've noticed count from this date. Clear it to count from your HRT start milestone or first HRT episode.",
  newHint: "Saved as your HRT start milestone. Changes you've noticed count from it.",
};

const pl: typeof en = {
  title: 'Początek HRT',
  none: 'Ustaw datę albo dodaj kurację HRT',
  setByYou: (date) => `${date}, data ustawiona ręcznie`,
  fromMilestone: (date) => `Z kamienia milowego „Początek HRT”, ${date}`,
  fromEpisode: (date) => `Z pierwszej kuracji HRT, ${date}`,
  clear: 'Wyczyść',
  changeHint:
    'Od tej daty liczą się zauważone zmiany. Wyczyść ją, żeby liczyły się od kamienia milowego „Początek HRT” albo od pierwszej kuracji HRT.',
  newHint: 'Zapisze się jako kamień milowy „Początek HRT”. Od niego liczą się zauważone zmiany.',
};

export const hrtStartTexts = LOCALE === 'pl' ? pl : en;
