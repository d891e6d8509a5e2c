/** What depends on the kind of thing that is worn. A kind of a later version shows its key. */
const en = {
  kind: { binder: 'Binder', tucking: 'Tucking', compression: 'Compression' },
  now: { binder: 'Binding now', tucking: 'Tucking now', compression: 'Compression on now' },
  currently: {
    binder: 'Currently binding',
    tucking: 'Currently tucking',
    compression: 'Currently wearing compression',
  },
  timer: { binder: 'Binder timer', tucking: 'Tucking timer', compression: 'Compression timer' },
  log: {
    binder: 'Log a binder session',
    tucking: 'Log a tucking session',
    compression: 'Log a compression session',
  },
  new: {
    binder: 'New binder session',
    tucking: 'New tucking session',
    compression: 'New compression session',
  },
  edit: {
    binder: 'Edit binder session',
    tucking: 'Edit tucking session',
    compression: 'Edit compression session',
  },
  delete: {
    binder: 'Delete binder session',
    tucking: 'Delete tucking session',
    compression: 'Delete compression session',
  },
  checkIn: {
    binder: 'Binder check-in',
    tucking: 'Tucking check-in',
    compression: 'Compression check-in',
  },
  stillRunning: {
    binder: 'A binder session is still running',
    tucking: 'A tucking session is still running',
    compression: 'A compression session is still running',
  },
};

const pl: typeof en = {
  kind: { binder: 'Binder', tucking: 'Tucking', compression: 'Odzież uciskowa' },
  now: {
    binder: 'Teraz w binderze',
    tucking: 'Tucking trwa',
    compression: 'Teraz w odzieży uciskowej',
  },
  currently: {
    binder: 'Trwa sesja z binderem',
    tucking: 'Trwa sesja tuckingu',
    compression: 'Trwa sesja w odzieży uciskowej',
  },
  timer: {
    binder: 'Licznik: binder',
    tucking: 'Licznik: tucking',
    compression: 'Licznik: odzież uciskowa',
  },
  log: {
    binder: 'Zapisz sesję z binderem',
    tucking: 'Zapisz sesję tuckingu',
    compression: 'Zapisz sesję w odzieży uciskowej',
  },
  new: {
    binder: 'Nowa sesja z binderem',
    tucking: 'Nowa sesja tuckingu',
    compression: 'Nowa sesja w odzieży uciskowej',
  },
  edit: {
    binder: 'Edytuj sesję z binderem',
    tucking: 'Edytuj sesję tuckingu',
    compression: 'Edytuj sesję w odzieży uciskowej',
  },
  delete: {
    binder: 'Usuń sesję z binderem',
    tucking: 'Usuń sesję tuckingu',
    compression: 'Usuń sesję w odzieży uciskowej',
  },
  checkIn: {
    binder: 'Przypomnienie o binderze',
    tucking: 'Przypomnienie o tuckingu',
    compression: 'Przypomnienie o odzieży uciskowej',
  },
  stillRunning: {
    binder: 'Sesja z binderem wciąż trwa',
    tucking: 'Tucking wciąż trwa',
    compression: 'Sesja w odzieży uciskowej wciąż trwa',
  },
};

const texts = LOCALE === 'pl' ? pl : en;

const byKind = (labels: Readonly<Record<string, string>>) => (kind: string) =>
  Object.hasOwn(labels, kind) ? labels[kind] : kind;

export const wearKindLabel = byKind(texts.kind);
export const wearNowLabel = byKind(texts.now);
export const wearCurrentlyLabel = byKind(texts.currently);
export const wearTimerTitle = byKind(texts.timer);
export const wearLogActionLabel = byKind(texts.log);
export const wearNewTitle = byKind(texts.new);
export const wearEditTitle = byKind(texts.edit);
export const wearDeleteTitle = byKind(texts.delete);
export const wearCheckInTitle = byKind(texts.checkIn);
export const wearStillRunningText = byKind(texts.stillRunning);
