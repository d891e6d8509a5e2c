import { expect, test } from 'vitest';
import { openSurface } from '#lib/kit/media/drawingSurface.ts';
import { takeOutLines } from './takeOutLines.ts';

const [width, height] = [1000, 240];

/** Writing on paper that lies half in the shadow, alone or in the cells of a tilted table. */
const drawSlip = (lines: readonly (readonly [number, number, number, number])[]) => {
  const { context } = openSurface(width, height, 'draw a slip');
  context.rotate(0.02);
  context.fillStyle = '#222';
  context.font = '24px sans-serif';
  context.fillText('Estradiol_2', 40, 80);
  context.fillText('< 0,35 - 1,20', 530, 80);
  for (const [x, y, toX, toY] of lines) {
    context.beginPath();
    context.moveTo(x, y);
    context.lineTo(toX, toY);
    context.stroke();
  }
  context.resetTransform();
  context.fillStyle = '#0008';
  context.fillRect(0, 0, width / 2, height);
  const { data } = context.getImageData(0, 0, width, height);
  return Uint8Array.from({ length: width * height }, (_, at) => data[4 * at]);
};

test('the lines of a table go, and what is written in it stays', () => {
  const written = drawSlip([]);
  const boxed = drawSlip([
    [20, 40, 980, 40],
    [20, 110, 980, 110],
    [20, 40, 20, 110],
    [470, 40, 470, 110],
    [980, 40, 980, 110],
  ]);
  const countChanged = (pixels: Uint8Array) =>
    pixels.filter((pixel, at) => Math.abs(pixel - written[at]) > 50).length;
  expect(countChanged(boxed)).toBeGreaterThan(2000);

  for (const pixels of [written.slice(), boxed]) {
    takeOutLines({ pixels, width, height });
    expect(countChanged(pixels)).toBeLessThan(5);
  }
});
