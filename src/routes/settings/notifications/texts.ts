/**
 * Gives the notifications screen its wording in English or Polish. Fixed texts are strings; those
 * that name a reminder, a day or a time are functions that put the caller's value into the
 * sentence as it comes, so it has to be formatted before. The Polish object is typed by the
 * English one and takes its parameter types from there.
 */
const en = {
  onToday: 'On Today',
  notifications: 'Notifications',
  promptsInApp: 'Prompts in the app',
  // The browser test of the reminders finds a switch by this wording, as "Wrapped, show in the
  // app", so the two have to change together.
  showInApp: (name: string) => `${name}, show in the app`,
  asNotification: (name: string) => `${name}, notifications`,
  guidedPrompts: 'Guided prompts',
  guidedPromptsHint: 'A reflection prompt while you write an entry.',

  checkInOff: 'Off',
  checkInPaused: (date: string) => `Paused, back on ${date}`,
  checkInOn: (time: string) => `On, at ${time}`,

  unknownPermissions: 'If notifications are off, these alerts will not reach you.',
  blocked: 'Notifications are blocked',
  blockedText: 'Allow notifications in Android to receive these alerts.',

  quietHours: 'Quiet hours',
  quietHoursHint: 'No notifications during these hours.',
  from: 'From',
  until: 'Until',
  // Takes the times already joined, as "09:00, 22:15". The browser test looks for them between "
  // at " and the full stop.
  silenced: (times: string) => `You have reminders at ${times}. The phone won't show them then.`,
  hideTitles: 'Hide sensitive titles',
  hideTitlesHint: 'Hides reminder names and details.',
};

const pl: typeof en = {
  onToday: 'Na ekranie Dzisiaj',
  notifications: 'Powiadomienia',
  promptsInApp: 'Podpowiedzi w aplikacji',
  showInApp: (name) => `${name}, pokazuj w aplikacji`,
  asNotification: (name) => `${name}, powiadomienia`,
  guidedPrompts: 'Pytania do refleksji',
  guidedPromptsHint: 'Pytanie, od którego można zacząć wpis.',

  checkInOff: 'Wyłączony',
  checkInPaused: (date) => `Przerwa, wróci ${date}`,
  checkInOn: (time) => `Włączony, o ${time}`,

  unknownPermissions: 'Jeśli powiadomienia są wyłączone, te komunikaty nie dotrą.',
  blocked: 'Powiadomienia są zablokowane',
  blockedText: 'Zezwól na powiadomienia w ustawieniach Androida, żeby te komunikaty docierały.',

  quietHours: 'Godziny ciszy',
  quietHoursHint: 'W tych godzinach nie ma powiadomień.',
  from: 'Od',
  until: 'Do',
  silenced: (times) => `Masz przypomnienia na te godziny: ${times}. Telefon ich wtedy nie pokaże.`,
  hideTitles: 'Ukrywaj poufne tytuły',
  hideTitlesHint: 'Ukrywa nazwy i szczegóły przypomnień.',
};

export const texts = LOCALE === 'pl' ? pl : en;
