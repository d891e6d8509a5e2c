/** Tooltips for buttons that show only an icon, and a mark of whether a pointer or keys are used. */

const LABELLED = 'button[aria-label], a[aria-label], [role="button"][aria-label]';

/** Tooltips of an element's own are left alone. */
const given = new WeakSet<Element>();

export const giveAriaLabelTooltip = (element: Element) => {
  const label = element.getAttribute('aria-label');
  if (!label || element.hasAttribute('title') || element.textContent?.trim()) return;
  element.setAttribute('title', label);
  given.add(element);
};

export const applyAriaLabelTooltips = (root: Element) => {
  if (root.matches(LABELLED)) giveAriaLabelTooltip(root);
  root.querySelectorAll(LABELLED).forEach(giveAriaLabelTooltip);
};

/** An attachment: watches everything inside for labels, where a pointer can hover. */
export const mirrorAriaLabelTooltips = (root: Element) => {
  if (!matchMedia('(hover: hover) and (pointer: fine)').matches) return;
  applyAriaLabelTooltips(root);
  const observer = new MutationObserver((changes) => {
    for (const { type, target, addedNodes } of changes) {
      if (type === 'childList') {
        addedNodes.forEach((node) => node instanceof Element && applyAriaLabelTooltips(node));
      } else if (target instanceof Element && given.has(target)) {
        target.removeAttribute('title');
        giveAriaLabelTooltip(target);
      }
    }
  });
  observer.observe(root, {
    subtree: true,
    childList: true,
    attributes: true,
    attributeFilter: ['aria-label'],
  });
  return () => observer.disconnect();
};

export const trackInputModality = (page: Document): (() => void) => {
  const root = page.documentElement;
  const onPointer = () => (root.dataset.input = 'pointer');
  const onKey = ({ key }: KeyboardEvent) => {
    if (key === 'Tab') delete root.dataset.input;
  };
  page.addEventListener('pointerdown', onPointer, true);
  page.addEventListener('keydown', onKey, true);
  return () => {
    page.removeEventListener('pointerdown', onPointer, true);
    page.removeEventListener('keydown', onKey, true);
  };
};
