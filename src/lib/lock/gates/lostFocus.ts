/** True when the focus rests on nothing, or on something that is on its way out. */
export const focusIsLost = () => {
  const { activeElement, body } = document;
  return activeElement === body || !!activeElement?.closest('[inert]');
};

/** Selects a refused secret, so that the next one is typed over it. Its field was disabled meanwhile. */
export const typeAnew = (field: HTMLInputElement) => {
  if (!focusIsLost() && document.activeElement !== field) return;
  field.focus({ preventScroll: true });
  field.select();
};
