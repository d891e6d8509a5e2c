/** Tells thumbnails when they come near the part of their list that can be seen. */

const NEAR = '400px';

interface ContainerWatch {
  readonly observer: IntersectionObserver;
  count: number;
}

const watches = new Map<Element | null, ContainerWatch>();
const callbacks = new WeakMap<Element, (visible: boolean) => void>();

/** Null: the window itself. */
const scrollContainerOf = (element: Element): Element | null => {
  const parent = element.parentElement;
  if (!parent) return null;
  return /auto|scroll/.test(getComputedStyle(parent).overflowY)
    ? parent
    : scrollContainerOf(parent);
};

const watchContainer = (root: Element | null): ContainerWatch => ({
  observer: new IntersectionObserver(
    (reports) => {
      for (const { target, isIntersecting } of reports) callbacks.get(target)?.(isIntersecting);
    },
    { root, rootMargin: NEAR },
  ),
  count: 0,
});

/** One observer serves all thumbnails of a list. Answers with a function that ends the watch. */
export const watchThumbVisibility = (element: Element, callback: (visible: boolean) => void) => {
  const container = scrollContainerOf(element);
  const watch = watches.get(container) ?? watchContainer(container);
  watches.set(container, watch);
  watch.count += 1;
  callbacks.set(element, callback);
  watch.observer.observe(element);

  return () => {
    callbacks.delete(element);
    watch.observer.unobserve(element);
    watch.count -= 1;
    if (watch.count > 0) return;
    watch.observer.disconnect();
    watches.delete(container);
  };
};
