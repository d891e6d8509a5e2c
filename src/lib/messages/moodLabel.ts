/** The words for the five moods, from the lowest to the highest. */
const en = ['awful', 'bad', 'meh', 'good', 'great'];
const pl = ['okropnie', 'źle', 'tak sobie', 'dobrze', 'świetnie'];

const labels = LOCALE === 'pl' ? pl : en;

export const moodLabel = (mood: number): string => labels[mood - 1] ?? String(mood);
