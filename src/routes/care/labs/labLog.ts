/** The results of one analyte, as the screen shows them. */
import type { Journal } from '#lib/data/journal.ts';
import type { LabResult } from '#lib/data/care/labs/labs.ts';
import { analyteKey } from '#lib/data/rules/analyteKey.ts';
import { spanDaysAndToday, type ChartAnnotation } from '#lib/data/rules/chartAnnotations.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

export interface LabLog {
  /** Those that have results. */
  readonly analytes: readonly string[];
  /** Those that a new result may be of. */
  readonly offered: readonly string[];
  /** The one that is shown; empty while there are no results at all. */
  readonly analyte: string;
  /** By day, the earliest first. */
  readonly results: readonly LabResult[];
  readonly annotations: readonly ChartAnnotation[];
  /** In which unit each analyte was measured last, by the analyte's key. */
  readonly lastUnits: ReadonlyMap<string, string>;
  /** The result that a link points at; null when it is gone. */
  readonly asked: LabResult | null;
}

interface Wish {
  /** Without it, or once it has no results left, another one is shown. */
  readonly analyte: string | undefined;
  readonly resultId: string | undefined;
}

export const readLabLog = async (
  { labs, chartAnnotations }: Pick<Journal, 'labs' | 'chartAnnotations'>,
  wish: Wish,
  today: EpochDay,
): Promise<LabLog> => {
  const [wished, asked, analytes, offered, latest, all] = await Promise.all([
    wish.analyte === undefined ? [] : labs.getResults(wish.analyte),
    wish.resultId === undefined ? null : labs.getResultById(wish.resultId),
    labs.getUsedAnalytes(),
    labs.getAnalytes(),
    labs.getMostRecentAnalyte(),
    labs.getResultsInRange(0, today),
  ]);
  const followed = wish.analyte === undefined ? asked?.analyte : undefined;
  const analyte = spellingIn(analytes, wished[0]?.analyte ?? followed ?? latest ?? '');
  const results = wished.length > 0 ? wished : await labs.getResults(analyte);
  const { from, to } = spanDaysAndToday(
    results.map(({ epochDay }) => epochDay),
    today,
  );
  const annotations = await chartAnnotations.getAnnotations(from, to, today);
  const lastUnits = new Map(all.map((result) => [analyteKey(result.analyte), result.unit]));
  return { analytes, offered, analyte, results, annotations, lastUnits, asked };
};

/** How a list of analytes spells the name of one: a result may have it with other capitals. */
export const spellingIn = (names: readonly string[], analyte: string): string =>
  names.find((name) => analyteKey(name) === analyteKey(analyte)) ?? analyte;
