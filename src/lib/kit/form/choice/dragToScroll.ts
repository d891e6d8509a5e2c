/** An attachment: a mouse can drag a row that doesn't fit. Fingers scroll it by themselves. */

const SLOP_PX = 5;

export const dragToScroll = (row: HTMLElement) => {
  let start: { x: number; scroll: number } | undefined;
  let dragged = false;

  const press = ({ pointerType, clientX }: PointerEvent) => {
    dragged = false;
    start = pointerType === 'mouse' ? { x: clientX, scroll: row.scrollLeft } : undefined;
  };
  const move = (event: PointerEvent) => {
    if (!start || event.buttons === 0) return;
    const distance = event.clientX - start.x;
    if (!dragged && Math.abs(distance) < SLOP_PX) return;
    if (!dragged) row.setPointerCapture(event.pointerId);
    dragged = true;
    row.scrollLeft = start.scroll - distance;
  };
  /** Outside the window a drag ends without a click: the next one is meant. */
  const release = () => setTimeout(() => (dragged = false));
  /** The click that ends a drag chooses nothing. */
  const swallowClick = (event: MouseEvent) => {
    if (!dragged) return;
    dragged = false;
    event.preventDefault();
    event.stopPropagation();
  };

  const listening = new AbortController();
  const { signal } = listening;
  row.addEventListener('pointerdown', press, { signal });
  row.addEventListener('pointermove', move, { signal });
  row.addEventListener('pointerup', release, { signal });
  row.addEventListener('pointercancel', release, { signal });
  row.addEventListener('click', swallowClick, { signal, capture: true });
  row.addEventListener('dragstart', (event) => event.preventDefault(), { signal });
  return () => listening.abort();
};
