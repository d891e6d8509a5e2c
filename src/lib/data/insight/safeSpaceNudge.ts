/** After a bad moment the app offers the safe space, once for each. */

export interface SafeSpaceNudge {
  readonly enabled: boolean;
  readonly latestBadEntryId?: number | null;
  readonly dismissedEntryId?: number | null;
}

export const isSafeSpaceNudgeDue = ({
  enabled,
  latestBadEntryId,
  dismissedEntryId,
}: SafeSpaceNudge): boolean =>
  enabled &&
  latestBadEntryId != null &&
  !(dismissedEntryId != null && dismissedEntryId >= latestBadEntryId);
