import { expect, test } from 'vitest';
import { markScrollEdges } from './scrollEdges.ts';

test('what grows and shrinks inside a wrapper without a box is noticed', async () => {
  document.body.innerHTML = `<div id="bar"></div>
    <div id="scroller" style="height: 100px; overflow: auto">
      <div style="display: contents"><div id="page" style="height: 300px"></div></div>
    </div>`;
  const find = (id: string) => document.getElementById(id)!;
  const stop = markScrollEdges(find('bar'), find('scroller'));
  const hasMore = () => find('bar').hasAttribute('data-more-end');
  await expect.poll(hasMore).toBe(true);
  find('page').style.height = '50px';
  await expect.poll(hasMore).toBe(false);
  stop();
});
