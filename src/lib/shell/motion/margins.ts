/** How much room an element's margins really take: those of neighbours collapse into each other. */

type Side = 'prev' | 'next';

const isFlexOrGrid = (element: Element | null) =>
  element !== null && /flex|grid/.test(getComputedStyle(element).display);

/** The first child's top margin, where it sticks out of the element. */
export const collapsedFirstChildMargin = (element: Element, style = getComputedStyle(element)) => {
  const first = element.firstElementChild;
  const isContained =
    isFlexOrGrid(element.parentElement) ||
    style.overflow !== 'visible' ||
    parseFloat(style.paddingTop) > 0 ||
    parseFloat(style.borderTopWidth) > 0;
  return first && !isContained ? parseFloat(getComputedStyle(first).marginTop) || 0 : 0;
};

export const marginCollapsesThrough = (element: Element, side: Side) => {
  const style = getComputedStyle(element);
  const [padding, border] =
    side === 'prev'
      ? [style.paddingTop, style.borderTopWidth]
      : [style.paddingBottom, style.borderBottomWidth];
  return (
    style.display === 'block' &&
    style.overflow === 'visible' &&
    parseFloat(padding) === 0 &&
    parseFloat(border) === 0
  );
};

/** The margin that an element meets on one side, its own not counted. */
export const adjacentMargin = (element: Element, side: Side): number | undefined => {
  const collected: number[] = [];
  const largest = () => (collected.length > 0 ? Math.max(...collected) : undefined);
  let at: Element = element;
  for (;;) {
    const sibling = side === 'prev' ? at.previousElementSibling : at.nextElementSibling;
    if (sibling) {
      const style = getComputedStyle(sibling);
      collected.push(parseFloat(side === 'prev' ? style.marginBottom : style.marginTop) || 0);
      if (side === 'next') collected.push(collapsedFirstChildMargin(sibling, style));
      return largest();
    }
    const parent = at.parentElement;
    if (!parent || !marginCollapsesThrough(parent, side)) return largest();
    const style = getComputedStyle(parent);
    collected.push(parseFloat(side === 'prev' ? style.marginTop : style.marginBottom) || 0);
    at = parent;
  }
};

/** What the margins around an element overlap by once it has no height: 0 or less. */
export const collapsedMarginAround = (element: Element) => {
  const parent = element.parentElement;
  if (!parent || isFlexOrGrid(parent)) return 0;
  const before = adjacentMargin(element, 'prev');
  const after = adjacentMargin(element, 'next');
  return before === undefined || after === undefined ? 0 : -Math.min(before, after);
};

/** The surface whose place the element takes. */
export const inertSurfaceBefore = (element: Element) => {
  const before = element.previousElementSibling as HTMLElement | null;
  const replaces =
    before?.inert &&
    before.hasAttribute('data-kit-surface') &&
    element.hasAttribute('data-kit-surface');
  return replaces ? before : undefined;
};
