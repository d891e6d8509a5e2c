const en = {
  greeting: (name: string, date: string) => `Hi ${name} · ${date}`,
  anchorToday: (name: string) => `${name}, today`,
  anchorAgo: (name: string, span: string) => `${name}, ${span} ago`,
  entriesSince: (entries: string, date: string) => `${entries} since ${date}`,
  loggedAt: (time: string) => `Logged at ${time}`,
};
const pl: typeof en = {
  greeting: (name, date) => `Cześć ${name} · ${date}`,
  anchorToday: (name) => `${name}, dziś`,
  anchorAgo: (name, span) => `${name}, ${span} temu`,
  entriesSince: (entries, date) => `${entries} od ${date}`,
  loggedAt: (time) => `Zapisano o ${time}`,
};

export const texts = LOCALE === 'pl' ? pl : en;
