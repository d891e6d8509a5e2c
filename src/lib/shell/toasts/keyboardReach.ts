/** Going to a message with keys takes longer than with a finger. */
const ON_THE_WAY_MS = 5000;

let lastStep = -Infinity;

export const noteKeyboardStep = ({ key }: KeyboardEvent) => {
  if (key === 'Tab') lastStep = performance.now();
};

/** The keyboard's focus rests on a message, or is still moving and may be going there. */
export const isKeyboardReaching = () =>
  document.activeElement?.closest('[data-toast]') != null ||
  performance.now() - lastStep < ON_THE_WAY_MS;
