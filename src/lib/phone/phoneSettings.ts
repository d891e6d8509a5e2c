/** What the phone does and shows by itself, as the person chose it in the app. */
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';
import { flushPreferences } from '#lib/data/prefs/prefs.svelte.ts';
import { nativeDisguiseBridge } from '#lib/disguise/nativeBridge.ts';
import { androidLockTiming } from '#lib/lock/session/lockTimingBridge.ts';
import { androidScreenCapture } from '#lib/lock/session/screenCaptureBridge.ts';
import { moodLabel } from '#lib/messages/moodLabel.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { runWhenIdle } from '#lib/shell/idle.ts';
import { MOODS } from '#lib/theme/moodFaces.ts';
import { pushWidgetLook, type WidgetPreferences } from '#lib/theme/widgetLook.ts';

const tell = (what: string, call: Promise<void>) => {
  call.catch((error) => console.error(`could not tell the phone ${what}`, error));
};

export const tellLockSettings = ({
  lockAfter,
  allowScreenCapture,
}: Pick<Preferences, 'lockAfter' | 'allowScreenCapture'>) => {
  tell('when to lock', androidLockTiming.setTiming({ timing: lockAfter }));
  tell('about screenshots', androidScreenCapture.setAllowed({ allowed: allowScreenCapture }));
};

/** Waits until the choice is saved: the launcher may end the app to show it. */
export const tellLauncherIdentity = ({
  disguise: disguised,
  palette,
  launcherIconShape: shape,
}: Pick<Preferences, 'disguise' | 'palette' | 'launcherIconShape'>) => {
  void flushPreferences().then(() =>
    tell('how to look', nativeDisguiseBridge.setLauncherIdentity({ disguised, palette, shape })),
  );
};

/** Not while a screen opens: the colours have to be looked up. */
export const tellWidgetLook = (preferences: WidgetPreferences) =>
  runWhenIdle(() => {
    const texts = { title: sharedMessages.howIsToday, moods: MOODS.map(moodLabel) };
    void pushWidgetLook(document, preferences, texts);
  });
