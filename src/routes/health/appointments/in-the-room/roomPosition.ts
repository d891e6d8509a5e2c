/** At which question the person was, for their way back. It goes with the lock, like the answers. */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';

interface RoomPosition {
  readonly appointmentId: string | null;
  readonly index: number;
}

/** By how many screens lie behind. */
const positions = new Map<number, RoomPosition>();
onSessionReset(() => positions.clear());

export const rememberRoomPosition = (depth: number, position: RoomPosition) =>
  void positions.set(depth, position);

/** Only a step back or forward returns to it: whoever comes anew begins with the first question. */
export const recallRoomPosition = (
  depth: number,
  isReturning: boolean,
  appointmentId: string | null,
): number => {
  if (!isReturning) positions.delete(depth);
  const position = positions.get(depth);
  return position?.appointmentId === appointmentId ? position.index : 0;
};
