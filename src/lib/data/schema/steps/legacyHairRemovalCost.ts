/** Hair-removal costs were free text once: they become an amount, or a line of the note. */
import { parseCostText } from '../../rules/costText.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

/**
 * A blank cost returns the note as it was, null included. A blank note is replaced, so the result
 * never starts with an empty line: note "Left leg" and cost "about 50" give two lines.
 */
export const appendLegacyCostToNote = (note: string | null, cost: string): string | null => {
  if (!cost.trim()) return note;
  return note?.trim() ? `${note}\n${cost}` : cost;
};

export const migrateLegacyHairRemovalCosts = async (
  scope: TransactionScope,
  defaultCurrency: string,
) => {
  const sessions = await scope.query<{ id: number; cost: string; note: string | null }>(
    'SELECT id, cost, note FROM hair_removal_session WHERE cost IS NOT NULL',
  );
  // Both branches set cost to NULL, so a second run selects none of these rows again.
  for (const { id, cost, note } of sessions) {
    // A blank cost skips the parser and takes the else branch, which writes the note back
    // unchanged.
    const priced = cost.trim() ? parseCostText(cost, defaultCurrency) : null;
    if (priced) {
      await scope.run(
        'UPDATE hair_removal_session SET cost = NULL, cost_amount = ?, cost_currency = ? WHERE id = ?',
        [priced.amount, priced.currency, id],
      );
    } else {
      await scope.run('UPDATE hair_removal_session SET cost = NULL, note = ? WHERE id = ?', [
        appendLegacyCostToNote(note, cost),
        id,
      ]);
    }
  }
};
