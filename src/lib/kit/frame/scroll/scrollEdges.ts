/** The elements that take up room: a wrapper that draws no box of its own never reports a size. */
const boxesOf = (element: Element): Element[] =>
  getComputedStyle(element).display === 'contents'
    ? [...element.children].flatMap(boxesOf)
    : [element];

/** Marks an element for as long as its scroller has more to show above or below. */
export const markScrollEdges = (marked: Element, scroller: Element): (() => void) => {
  const update = () => {
    const { scrollTop, scrollHeight, clientHeight } = scroller;
    marked.toggleAttribute('data-more-start', scrollTop > 1);
    marked.toggleAttribute('data-more-end', scrollHeight - clientHeight - scrollTop > 1);
  };
  // Tells of their sizes at once, too.
  const sizes = new ResizeObserver(update);
  for (const sized of [scroller, ...[...scroller.children].flatMap(boxesOf)]) sizes.observe(sized);
  scroller.addEventListener('scroll', update, { passive: true });
  return () => {
    sizes.disconnect();
    scroller.removeEventListener('scroll', update);
  };
};
