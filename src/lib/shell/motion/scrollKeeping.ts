/** Keeps lists where they are scrolled while something in them changes its height. */

type ScrolledElement = readonly [element: Element, top: number];

const positions = new WeakMap<Element, number>();
let listening = false;

export const rememberScrollPositions = () => {
  if (listening) return;
  listening = true;
  const remember = ({ target }: Event) => {
    const scrolled = target instanceof Document ? target.scrollingElement : target;
    if (scrolled instanceof Element) positions.set(scrolled, scrolled.scrollTop);
  };
  document.addEventListener('scroll', remember, { capture: true, passive: true });
};

const ancestorsOf = (element: Element) => {
  const ancestors: Element[] = [];
  for (let at = element.parentElement; at; at = at.parentElement) ancestors.push(at);
  return ancestors;
};

export const scrolledAncestors = (element: Element): ScrolledElement[] =>
  ancestorsOf(element)
    .filter(({ scrollTop }) => scrollTop > 0)
    .map((ancestor) => [ancestor, ancestor.scrollTop]);

const isAtItsEnd = ({ scrollTop, clientHeight, scrollHeight }: Element) =>
  scrollHeight - clientHeight - scrollTop <= 1;

/** The regions that the browser has just moved, because their content became shorter. */
export const clampedScrollAncestors = (element: Element): ScrolledElement[] =>
  ancestorsOf(element).flatMap((ancestor) => {
    const remembered = positions.get(ancestor);
    const isClamped =
      remembered !== undefined && remembered - ancestor.scrollTop > 0.5 && isAtItsEnd(ancestor);
    return isClamped ? [[ancestor, remembered] as const] : [];
  });

export const restoreScroll = (scrolled: readonly ScrolledElement[]) => {
  for (const [element, top] of scrolled) if (element.scrollTop !== top) element.scrollTop = top;
};
