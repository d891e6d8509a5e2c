/** True when the focus rests on nothing, or on something that is on its way out. */
export const focusIsLost = () => {
  const { activeElement, body } = document;
  return activeElement === body || !!activeElement?.closest('[inert]');
};
