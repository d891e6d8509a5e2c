import { firstFocusableIn, moveFocusTo } from '#lib/shell/overlay/focus.ts';

/** Nothing can go on without a mood: the faces come into view, with a ring that shows after a touch, too. */
export const pointOutMoods = () => {
  // The step that is just sliding out may hold faces, too.
  const faces = document.querySelector(
    ':is([data-first-step-moods], [data-save-moods]):not([inert] *)',
  );
  moveFocusTo(faces && firstFocusableIn(faces), { focusVisible: true });
};
