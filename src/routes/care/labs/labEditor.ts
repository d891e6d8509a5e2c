/** Opens, saves and deletes single lab results. */
import { journal } from '#lib/data/journal.ts';
import { normalizeUnit, unitKey } from '#lib/data/health/labUnits.ts';
import { recordEditor } from '#lib/kit/record/recordEditor.svelte.ts';
import { runUndoableDelete } from '#lib/kit/record/undoWindow.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { analyteLabel } from '#lib/messages/vocabularyNames.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { labDraftOf, labResultFromDraft, newLabDraft, type LabDraft } from './labDraft.ts';
import { texts } from './texts.ts';
import type { LabResult } from '#lib/data/care/labs/labs.ts';
import type { LabLog } from './labLog.ts';

/** Under which the unsaved text of a result is kept. */
export const LAB_FORM = 'lab-result';

/** Says why a result stands apart; undefined where it joins a trend, or is the first of all. */
const describeNewUnit = async ({ id, analyte, unit }: ReturnType<typeof labResultFromDraft>) => {
  const series = await journal.labs.getSeries(analyte);
  const stood = series.find(({ results }) => results.some((result) => result.id === id));
  if (stood && unitKey(stood.unit) === unitKey(unit)) return undefined;
  const others = series.filter(({ results }) => results.some((result) => result.id !== id));
  const isKnown = others.some((one) => unitKey(one.unit) === unitKey(unit));
  if (others.length === 0 || isKnown) return undefined;
  const own = normalizeUnit(unit);
  return own ? texts.newUnit(own, analyteLabel(analyte)) : texts.newWithoutUnit;
};

interface Options {
  readonly log: () => LabLog;
  readonly onSaved: (analyte: string) => void;
}

/** For a component's setup. */
export const createLabEditor = ({ log, onSaved }: Options) =>
  recordEditor<LabResult, LabDraft>({
    async upsert(draft) {
      const result = labResultFromDraft(draft);
      const newUnit = await describeNewUnit(result);
      await journal.labs.upsertResult(result);
      onSaved(result.analyte);
      if (newUnit) showToast(newUnit, { kind: 'lab-new-unit' });
      else showToast(sharedMessages.saved, { kind: 'record-saved' });
    },
    saved: () => null,
    remove: (id) => runUndoableDelete(({ labs }) => labs.deleteResult(id)),
    findById: (id) => log().results.find((result) => result.id === id),
    blank: () => newLabDraft(log()),
    beginsFilled: true,
    fromRecord: labDraftOf,
  });
