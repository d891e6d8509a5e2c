/**
 * Older releases knew few brands. What they took for no hormone left its mark: on the class of its
 * regimen, and on the time since the last dose beside a blood result. Once, both are put right.
 */
import { hormoneOfBrand } from '../../rules/classifyDrug.ts';
import { inTransaction, type JournalDatabase } from '../../tables/areaTable.ts';
import { readPrefRow, writePrefRow } from '../../tables/prefRows.ts';
import { hormoneOfAnalyte } from './labTiming.ts';

const KEY = 'brandsLearnt';

/** They told the class of these: who has one as "other" chose so. */
const ALWAYS_KNOWN =
  /estrogen|progynova|estrofem|estradot|estrogel|divigel|sandrena|evorel|nebido|sustanon|testogel|androgel|tostran/i;

/** Results that may have a wrong time wait for their dose again. Answers whether there was anything. */
export const learnBrands = async (db: JournalDatabase): Promise<boolean> => {
  if (await readPrefRow<boolean>(db, KEY)) return false;
  return inTransaction(db, async (scope) => {
    await writePrefRow(scope, KEY, true);
    const drugs = await scope.query<{ drug: string; since: number }>(
      `SELECT drug, min(day) AS since FROM (
         SELECT drug, start_epoch_day AS day FROM regimen_episode
         UNION ALL SELECT drug, timestamp / 86400000 - 1 FROM dose_event WHERE drug <> '')
       GROUP BY drug`,
    );
    const analytes = await scope.query<{ analyte: string }>(
      'SELECT DISTINCT analyte FROM lab_result',
    );
    let changes = 0;
    for (const { drug, since } of drugs) {
      const hormone = hormoneOfAnalyte(drug) ? null : hormoneOfBrand(drug);
      if (!hormone) continue;
      if (!ALWAYS_KNOWN.test(drug)) {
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
         WHERE epoch_day >= ? AND analyte IN (SELECT value FROM json_each(?))`,
        [since, JSON.stringify(names.map(({ analyte }) => analyte))],
      );
      changes += opened.changes;
    }
    return changes > 0;
  });
};
