/** What depends on the kind of thing that is worn. A kind of a later version shows its key. */
const en = {
  now: { binder: 'Binding now', tucking: 'Tucking now', compression: 'Compression on now' },
};

const pl: typeof en = {
  now: {
    binder: 'Teraz w binderze',
    tucking: 'Tucking trwa',
    compression: 'Teraz w odzieży uciskowej',
  },
};

const texts = LOCALE === 'pl' ? pl : en;

const byKind = (labels: Readonly<Record<string, string>>) => (kind: string) =>
  Object.hasOwn(labels, kind) ? labels[kind] : kind;

export const wearNowLabel = byKind(texts.now);
