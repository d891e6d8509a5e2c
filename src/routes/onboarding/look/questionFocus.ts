/** Whoever uses a keyboard or a screen reader goes on at the next question. */
import { moveFocusTo } from '#lib/shell/overlay/focus.ts';

/** The name field is labelled by it. */
export const QUESTION_ID = 'ob-question';

/** An attachment for each question in turn. The first one leaves the focus where the page put it. */
export const createQuestionFocus = () => {
  let isFirst = true;
  return (question: HTMLElement) => {
    // The one before may still be on its way out.
    document.getElementById(QUESTION_ID)?.removeAttribute('id');
    question.id = QUESTION_ID;
    if (isFirst) {
      isFirst = false;
      return;
    }
    const before = document.activeElement;
    const frame = requestAnimationFrame(() => {
      const { activeElement, body } = document;
      if ([before, body, null].includes(activeElement)) moveFocusTo(question);
    });
    return () => cancelAnimationFrame(frame);
  };
};
