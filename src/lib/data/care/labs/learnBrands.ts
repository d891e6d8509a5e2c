/**
 * Older releases knew few brands. What they took for no hormone left its mark: on the class of its
 * regimen, and on the time since the last dose beside a blood result. Once, both are put right.
 */
import { hormoneOfBrand } from '../../rules/classifyDrug.ts';
import { inTransaction, type JournalDatabase } from '../../tables/areaTable.ts';
import { readPrefRow, writePrefRow } from '../../tables/prefRows.ts';
import { hormoneOfAnalyte } from './labTiming.ts';

const KEY = 'brandsLearnt';

/**
 * In SQL, for a backup: who has a brand as "other" in a journal that has learnt them chose so, and it
 * mustn't be put right once more where the backup is restored.
 */
export const SELECT_KNOWS_BRANDS = `EXISTS (SELECT 1 FROM pref WHERE key = '${KEY}')`;

export const noteBrandsLearnt = (scope: JournalDatabase) => writePrefRow(scope, KEY, true);

/** They told the class of these: who has one as "other" chose so. */
const ALWAYS_KNOWN =
  /estrogen|progynova|estrofem|estradot|estrogel|divigel|sandrena|evorel|nebido|sustanon|testogel|androgel|tostran/i;

/** Whether a release that knew few brands took the drug for no hormone. */
export const wasLearnt = (drug: string) =>
  !hormoneOfAnalyte(drug) && hormoneOfBrand(drug) !== null && !ALWAYS_KNOWN.test(drug);

/**
 * Results that may have a wrong time wait for their dose again: those with the brand in use since the dose
 * they count from. The log may have lost the doses of all others. Answers whether there was anything.
 */
export const learnBrands = async (db: JournalDatabase): Promise<boolean> => {
  if (await readPrefRow<boolean>(db, KEY)) return false;
  return inTransaction(db, async (scope) => {
    await noteBrandsLearnt(scope);
    const drugs = await scope.query<{ drug: string }>(
      "SELECT drug FROM regimen_episode UNION SELECT drug FROM dose_event WHERE drug <> ''",
    );
    const analytes = await scope.query<{ analyte: string }>(
      'SELECT DISTINCT analyte FROM lab_result',
    );
    let changes = 0;
    for (const { drug } of drugs) {
      const hormone = hormoneOfAnalyte(drug) ? null : hormoneOfBrand(drug);
      if (!hormone) continue;
      if (wasLearnt(drug)) {
        const classed = await scope.run(
          "UPDATE regimen_episode SET drug_class = 'hrt' WHERE drug = ? AND drug_class <> 'hrt'",
          [drug],
        );
        changes += classed.changes;
      }
      const names = analytes.filter(({ analyte }) => hormoneOfAnalyte(analyte) === hormone);
      const opened = await scope.run(
        `UPDATE lab_result
         SET timing_route = 'oral', timing_hours = NULL, timing_day_of_interval = NULL
         WHERE analyte IN (SELECT value FROM json_each(?)) AND EXISTS (
           SELECT 1 FROM (
             SELECT start_epoch_day AS first, end_epoch_day AS last
               FROM regimen_episode WHERE drug = ?
             UNION ALL SELECT timestamp / 86400000 - 1, timestamp / 86400000 + 1
               FROM dose_event WHERE drug = ?)
           WHERE first <= epoch_day AND coalesce(last, epoch_day) >=
             epoch_day - coalesce(timing_day_of_interval, timing_hours / 24 + 1, epoch_day))`,
        [JSON.stringify(names.map(({ analyte }) => analyte)), drug, drug],
      );
      changes += opened.changes;
    }
    return changes > 0;
  });
};
