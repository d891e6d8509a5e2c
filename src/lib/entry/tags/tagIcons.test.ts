/*
 * Checks that the keys of tag icons stay available and that a lookup ends in markup or in an empty
 * string, even for names that objects inherit.
 */
import { expect, test } from 'vitest';
import { BUILT_IN_TAG_ICONS, renderTagIcon, TAG_ICON_KEYS, tagIconKey } from './tagIcons.ts';

test('journals and backups find the same icons under the same keys, each built-in tag its own', () => {
  // A version may add icons, but never drop one: the tags of older journals name it.
  const firstOffered = 133;
  expect(TAG_ICON_KEYS.length).toBeGreaterThanOrEqual(firstOffered);
  expect(TAG_ICON_KEYS).toEqual(
    expect.arrayContaining(['face-slightly-smiling', 'heart-handshake', 'trophy']),
  );
  const builtIn = Object.values(BUILT_IN_TAG_ICONS);
  // A Set drops duplicates, so equal sizes mean that no two built-in tags share an icon.
  expect(new Set(builtIn).size).toBe(builtIn.length);
});

test('a tag without an icon that is known here shows none', () => {
  const draw = (tag: Parameters<typeof tagIconKey>[0]) => renderTagIcon(tagIconKey(tag), 22);
  const leaf = renderTagIcon('leaf', 22);
  expect(leaf).toContain('width="22"');
  expect(draw({ id: 'own', builtIn: false, icon: 'leaf' })).toBe(leaf);
  // The stored 'flame' loses to the leaf that 'e-calm' is tied to.
  expect(draw({ id: 'e-calm', builtIn: true, icon: 'flame' })).toBe(leaf);
  // Objects inherit 'constructor', so plain indexing would return a function here.
  for (const icon of [undefined, 'from-a-newer-version', 'constructor']) {
    expect(draw({ id: 'own', builtIn: false, icon })).toBe('');
  }
  expect(draw({ id: 'toString', builtIn: true, icon: 'leaf' })).toBe('');
});
