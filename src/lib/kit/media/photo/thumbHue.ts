/** Gives each photo a colour of its own to wait in, so that a list doesn't look empty. */
export const thumbHue = (id = '') =>
  [...id].reduce((hue, character) => (hue * 31 + character.charCodeAt(0)) % 360, 7);
