/** After an update, says once that there is something new, and leads to it. */
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { releaseMessages } from '#lib/messages/releaseMessages.ts';
import { chromeState } from './chromeState.svelte.ts';
import { showToast } from './toasts/toasts.svelte.ts';
import {
  stripVersionSuffix,
  versionToAnnounce,
  WHAT_CHANGED_NOTE_LOADERS,
  WHAT_CHANGED_VERSIONS,
} from './whatChanged.ts';

const findVersion = () =>
  versionToAnnounce(
    WHAT_CHANGED_VERSIONS,
    prefs.whatChangedSeenVersion,
    prefs.whatChangedAnnouncedVersion,
    APP_VERSION,
  );

/** Without notes of its own, or with ones that don't load, a release is no quiet one. */
const isQuiet = async (version: string) => {
  try {
    const notes = await WHAT_CHANGED_NOTE_LOADERS[stripVersionSuffix(version)]?.();
    return notes?.announce === false;
  } catch {
    return false;
  }
};

/** `stillThere`: the person hasn't left Today, where such a message belongs. */
export const announceUpdate = async (stillThere: () => boolean) => {
  const version = findVersion();
  if (!version) return;
  const quiet = await isQuiet(version);
  // Meanwhile the person may have left, or have read the notes.
  if (!stillThere() || findVersion() !== version) return;

  prefs.whatChangedAnnouncedVersion = version;
  if (quiet) return;
  showToast(releaseMessages.updatedTo(version), {
    kind: 'what-changed',
    actionLabel: releaseMessages.whatChanged,
    onAction: () => (chromeState.whatChangedOpen = true),
  });
};
