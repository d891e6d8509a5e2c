/** The areas as the hubs list them: by group, closed ones last, and found by name. */
import { foldText } from '#lib/data/rules/foldText.ts';
import {
  AREA_CATALOGUE,
  HUB_GROUPS,
  isCatalogueAreaHidden,
  type AreaCatalogueEntry,
  type AreaKey,
  type HubGroup,
} from './areaCatalogue.ts';
import { computeHubLine, type HubLine, type HubReading } from './hubLine.ts';

export interface HubContext extends HubReading {
  readonly cycleVisible: boolean;
}

export interface HubRow {
  readonly spec: AreaCatalogueEntry;
  readonly line: HubLine;
}

export interface HubRowGroup {
  readonly key: HubGroup;
  readonly rows: readonly HubRow[];
}

const ALL_GROUPS: readonly HubGroup[] = [...HUB_GROUPS, 'finished'];

export const hubGroupIndex = (group: HubGroup): number => ALL_GROUPS.indexOf(group);

/** In the order of the catalogue. */
export const listHubRows = (context: HubContext): HubRow[] =>
  AREA_CATALOGUE.filter(
    (entry) =>
      !isCatalogueAreaHidden(entry, context.states) &&
      (entry.key !== 'cycle-events' || context.cycleVisible),
  ).map((spec) => ({ spec, line: computeHubLine(spec, context) }));

export const groupHubRows = (context: HubContext): HubRowGroup[] => {
  const rows = listHubRows(context);
  const groupOf = ({ spec, line }: HubRow) => (line.kind === 'finished' ? 'finished' : spec.home);
  return ALL_GROUPS.map((key) => ({
    key,
    rows: rows.filter((row) => groupOf(row) === key),
  })).filter((group) => group.rows.length > 0);
};

export const searchAreas = (
  context: HubContext,
  query: string,
  nameOf: (key: AreaKey) => string,
): (HubRow & { readonly where: HubGroup })[] => {
  const wanted = foldText(query).trim();
  if (!wanted) return [];
  return groupHubRows(context).flatMap(({ key: where, rows }) =>
    rows
      .filter(({ spec }) => foldText(nameOf(spec.key)).includes(wanted))
      .map((row) => ({ ...row, where })),
  );
};
