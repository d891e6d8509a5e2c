/**
 * The words around a margin note in two languages, settled once by LOCALE at load; `pl` must have
 * the same keys as `en`, or it doesn't compile.
 */
const en = {
  add: 'Add a margin note',
  edit: 'Edit the margin note',
  prompt: "What do you know now that you didn't then?",
  deleteThis: 'Delete this margin note',
  deleteTitle: 'Delete margin note',
  deleteQuestion: 'Delete this note?',
};
const pl: typeof en = {
  add: 'Dodaj notatkę na marginesie',
  edit: 'Edytuj notatkę na marginesie',
  prompt: 'Co widać teraz, czego nie było widać wtedy?',
  deleteThis: 'Usuń tę notatkę na marginesie',
  deleteTitle: 'Usuń notatkę na marginesie',
  deleteQuestion: 'Usunąć tę notatkę?',
};

export const texts = LOCALE === 'pl' ? pl : en;
