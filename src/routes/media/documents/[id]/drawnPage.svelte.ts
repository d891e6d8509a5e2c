/** Draws the page that is asked for, and lets it come softly. */
import { tick } from 'svelte';
import { EASE_OUT_CURVE, getMotionDistance, getMotionDuration } from '#lib/shell/motion/tokens.ts';
import type { PdfDocumentHandle } from '#lib/kit/media/pdf/pdfDocument.ts';

class DrawnPage {
  /** A page stands on the canvas. */
  drawn = $state(false);
  /** The first one has come to rest. */
  settled = $state(false);
  failed = $state(false);
}

interface Sources {
  canvas(): HTMLCanvasElement | undefined;
  /** The small picture that stands there until the first page is drawn. */
  preview(): HTMLElement | undefined;
  pages(): PdfDocumentHandle | undefined;
  number(): number;
  longSide(): number;
}

/**
 * Gives the transform that lays the canvas over the small picture, measured from the top left
 * corner. A picture 60 wide at left 20 and a canvas 300 wide at left 0 give a shift of 20px and a
 * scale of 0.2. Without a width on either side the scale would be zero or infinite, so there is no
 * transform then.
 */
const boxOf = (preview: HTMLElement, canvas: HTMLElement) => {
  const [from, to] = [preview, canvas].map((element) => element.getBoundingClientRect());
  if (!from.width || !to.width) return 'none';
  const move = `translate(${from.left - to.left}px, ${from.top - to.top}px)`;
  return `${move} scale(${from.width / to.width}, ${from.height / to.height})`;
};

const copyTo = (canvas: HTMLCanvasElement, bitmap: ImageBitmap) => {
  // Setting a size clears a canvas, so both sizes come before the drawing.
  canvas.width = bitmap.width;
  canvas.height = bitmap.height;
  canvas.getContext('2d')!.drawImage(bitmap, 0, 0);
  bitmap.close();
};

/** For a component's setup. */
export const drawPages = ({ canvas, preview, pages, number, longSide }: Sources) => {
  const page = new DrawnPage();
  // Page numbers start at 1, so the first page counts as new.
  let lastNumber = 0;
  let step = 0;
  let entrance: Animation | undefined;

  const enter = async (surface: HTMLCanvasElement, entering: number) => {
    // The canvas has to be in its shown state before it can be measured. Meanwhile another page
    // may have come or drawing may have failed, which the next line checks.
    await tick();
    if (entering !== lastNumber || !page.drawn) return;
    entrance?.cancel();
    const duration = getMotionDuration('--dur-med');
    const small = preview();
    const transform = small
      ? boxOf(small, surface)
      : `translateX(${step * getMotionDistance('--motion-distance-sm')}px)`;
    // The side counts for one entrance. A page that comes without `comeFrom` doesn't slide.
    step = 0;
    const start = { opacity: 0, transform, transformOrigin: '0 0' };
    const rest = { opacity: 1, transform: 'none', transformOrigin: '0 0' };
    entrance = surface.animate([start, rest], { duration, easing: EASE_OUT_CURVE });
    // Cancelling makes `finished` reject. That is swallowed, so `settled` is also set when the
    // next page cuts an entrance short.
    await entrance.finished.catch(() => undefined);
    page.settled = true;
  };

  const show = (surface: HTMLCanvasElement, bitmap: ImageBitmap, shown: number) => {
    copyTo(surface, bitmap);
    page.drawn = true;
    page.failed = false;
    // The same page at a new size replaces the drawing without a second entrance.
    if (shown === lastNumber) return;
    lastNumber = shown;
    void enter(surface, shown);
  };

  $effect(() => {
    // All four are read before the early return, so a change in any of them runs this again.
    const [surface, document, wanted, side] = [canvas(), pages(), number(), longSide()];
    if (!surface || !document || side === 0) return;
    let isWanted = true;
    document.page(wanted, side).then(
      (bitmap) => (isWanted ? show(surface, bitmap, wanted) : bitmap.close()),
      (error: unknown) => {
        if (!isWanted) return;
        console.error('a page of a document could not be drawn', error);
        page.failed = true;
        page.drawn = false;
      },
    );
    // Runs before the next request, so a late bitmap is closed and can't cover the newer page.
    return () => (isWanted = false);
  });
  $effect(() => () => entrance?.cancel());

  return {
    page: page as Readonly<DrawnPage>,
    /** The next page comes from this side: 1 from the end, -1 from the start. */
    comeFrom: (side: number) => (step = side),
  };
};
