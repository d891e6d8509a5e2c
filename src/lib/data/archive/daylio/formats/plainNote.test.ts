/*
 * Checks which tags become line breaks or list marks, which vanish, and which references stay
 * undecoded, then that the time for huge notes stays bounded.
 */
import { expect, test } from 'vitest';
import { toPlainNote } from './plainNote.ts';

test.each([
  [
    '<p>Hi,&nbsp;there </p><ul><li class="x">one</li><li>two</li></ul>',
    'Hi, there\n\n- one\n- two',
  ],
  ['<SCRIPT>alert("<b>")</script >ok<br />a<BR>b', 'ok\na\nb'],
  ['a < b &lt;c&gt; &#128512; &#x1F600; &#0; &copy;', 'a < b <c> 😀 😀 &#0; &copy;'],
  ['<!-- pasted --><3 my new <b>name</b> -> </3', '<3 my new name -> </3'],
  ['<h2>x</h2>\n\n\n<link><b>y</b>   \n z', 'x\n\ny\n z'],
])('%s becomes plain text', (html, text) => {
  expect(toPlainNote(html)).toBe(text);
});

test('long notes take no longer than they must', () => {
  for (const part of ['<script', '<li', '<', '&', ' ', '</style ', '<script>', '<br ']) {
    const start = performance.now();
    // About a million characters of openings, once never closed and once closed at the very end: a
    // pattern that searched on from each would take quadratic time.
    for (const end of 'x>') toPlainNote(part.repeat(1024 ** 2 / part.length) + end);
    expect(performance.now() - start).toBeLessThan(1000);
  }
});
