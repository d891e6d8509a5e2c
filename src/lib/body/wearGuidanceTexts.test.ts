import { expect, test } from 'vitest';
import { WEAR_KINDS } from '#lib/data/rules/wearing.ts';
import { wearKindLabel } from '#lib/kit/texts/wearTexts.ts';
import { wearSafetyFacts } from './wearGuidanceTexts.ts';

test('each kind of wear has its safety facts; one of a later version shows its key', () => {
  for (const kind of WEAR_KINDS) {
    const { facts, source } = wearSafetyFacts(kind);
    expect(facts.map(({ reviewedOn }) => reviewedOn)).toEqual(Array(3).fill('2026-09-05'));
    expect(source).not.toBe('');
  }
  for (const kind of ['corset', 'constructor', '']) {
    expect(wearKindLabel(kind)).toBe(kind);
    expect(wearSafetyFacts(kind)).toEqual({ facts: [], source: '' });
  }
});
