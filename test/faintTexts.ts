/**
 * Finds text that its ground swallows, as the browser draws both. An accessibility checker gives up
 * where a mark or a field lies behind the text. Stands alone, so that it can be sent into a page.
 */
export const findFaintTexts = (): string[] => {
  const READABLE = 4.5;
  // Marks let the pointer through, and would be missing from what lies under a point. Colours that
  // still change would be judged halfway.
  const judging = new CSSStyleSheet();
  judging.replaceSync('* { pointer-events: auto !important; transition: none !important }');
  document.adoptedStyleSheets.push(judging);
  const pen = document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;

  const paint = (colour: string, opacity = '1') => {
    pen.globalAlpha = Number(opacity);
    pen.fillStyle = colour;
    pen.fillRect(0, 0, 1, 1);
  };
  const luminance = () => {
    const [red, green, blue] = [...pen.getImageData(0, 0, 1, 1).data].map((channel) => {
      const c = channel / 255;
      return c <= 0.04045 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4;
    });
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  };
  const contrastOf = (element: Element, layers: readonly Element[]) => {
    paint('white');
    for (const layer of layers.toReversed()) {
      const { backgroundColor, opacity } = getComputedStyle(layer);
      paint(backgroundColor, opacity);
    }
    const ground = luminance();
    paint(getComputedStyle(element).color);
    const ink = luminance();
    return (Math.max(ink, ground) + 0.05) / (Math.min(ink, ground) + 0.05);
  };

  const faint = new Set<string>();
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const element = texts.currentNode.parentElement!;
    const range = document.createRange();
    range.selectNode(texts.currentNode);
    const [line] = range.getClientRects();
    const isOff = element.closest(':disabled, [aria-disabled="true"], .visually-hidden');
    if (!texts.currentNode.nodeValue?.trim() || !line || isOff) continue;
    const stack = document.elementsFromPoint(
      line.left + line.width / 2,
      line.top + line.height / 2,
    );
    const place = stack.indexOf(element);
    if (place < 0 || !element.checkVisibility({ opacityProperty: true })) continue;
    const contrast = contrastOf(element, stack.slice(place));
    if (contrast < READABLE) {
      faint.add(`${contrast.toFixed(2)} ${element.className} “${element.textContent.trim()}”`);
    }
  }
  // An empty field has no text node yet: its colour counts all the same.
  for (const field of document.querySelectorAll('input, textarea, select')) {
    const { left, top, width, height } = field.getBoundingClientRect();
    const stack = document.elementsFromPoint(left + width / 2, top + height / 2);
    const place = stack.indexOf(field);
    // Some fields lie unseen over a control that shows their value.
    const isSeen = getComputedStyle(field).color !== 'rgba(0, 0, 0, 0)';
    const isTyped = !field.matches(':disabled, [type="range"], [type="checkbox"], [type="radio"]');
    if (place < 0 || !isTyped || !isSeen) continue;
    const contrast = contrastOf(field, stack.slice(place));
    if (contrast < READABLE) faint.add(`${contrast.toFixed(2)} what is typed into ${field.id}`);
  }
  document.adoptedStyleSheets.pop();
  return [...faint];
};
