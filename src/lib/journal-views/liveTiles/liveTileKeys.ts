/** The notices that stand on Today as tiles: the person arranges them there. */
export const LIVE_TILE_KEYS = [
  'wear-timer',
  'dose-panel',
  'surgery-countdown',
  'safe-space-nudge',
  'ready-letter',
] as const;

export const isLiveTileKey = (key: string): boolean => LIVE_TILE_KEYS.some((tile) => tile === key);
