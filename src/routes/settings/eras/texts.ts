const en = {
  subtitle:
    'Entries written during an era are tagged with it. That lets you compare your mood and other readings across eras.',
  addEra: 'Add era',
  noneYet: 'No eras yet.',
  whatFor: 'For a stretch you already have a name for: before I knew, first year, after I moved.',
  fromTo: (start: string, end: string) => `${start} to ${end}`,
  upTo: (end: string) => `Up to ${end}, no start`,
  since: (start: string) => `From ${start}, still running`,
  always: 'No start, still running',
};

const pl: typeof en = {
  subtitle:
    'Nazwa pewnego okresu twojego życia, o którym myślisz jak o „erze”. Wszystkie wpisy w danej erze zostaną przez nią oznaczone. Dzięki temu porównasz swój nastrój i inne wskaźniki w różnych erach.',
  addEra: 'Dodaj erę',
  noneYet: 'Nie ma jeszcze żadnej ery.',
  whatFor:
    'Na okres, o którym myślisz jak o „erze”: zanim to do mnie dotarło, pierwszy rok, po przeprowadzce.',
  fromTo: (start, end) => `Od ${start} do ${end}`,
  upTo: (end) => `Do ${end}, bez początku`,
  since: (start) => `Od ${start}, wciąż trwa`,
  always: 'Bez początku, wciąż trwa',
};

export const texts = LOCALE === 'pl' ? pl : en;
