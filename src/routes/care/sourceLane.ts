/** The regimen from which the person left the screen: it is marked when they come back. */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';

let leftFrom: string | undefined;
onSessionReset(() => (leftFrom = undefined));

export const noteLaneLeft = (episodeId: string) => {
  leftFrom = episodeId;
};

export const takeLaneLeft = () => {
  const lane = leftFrom;
  leftFrom = undefined;
  return lane;
};
