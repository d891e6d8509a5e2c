/** True when the focus rests on nothing, or on something that is on its way out. */
export const focusIsLost = () => {
  const { activeElement, body } = document;
  return activeElement === body || !!activeElement?.closest('[inert]');
};

/** A refused secret is typed anew at once, over the old one: its field rested while it was tried. */
export const typeAnew = (field: HTMLInputElement) => {
  if (!focusIsLost() && document.activeElement !== field) return;
  field.focus({ preventScroll: true });
  field.select();
};
