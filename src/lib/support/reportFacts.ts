/** What a problem report says of the running app; known before any journal opens. */
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { LATEST_SCHEMA_VERSION } from '#lib/data/schema/version.ts';
import { describeAccessMode } from '#lib/lock/gates/access-mode/accessModeTexts.ts';
import { bootState } from '#lib/lock/start/boot.svelte.ts';
import { activeLocale } from '#lib/messages/locale.ts';
import { detectPlatform } from '#lib/native/platform.ts';
import { describeUserAgent, type UserAgentData } from './describeUserAgent.ts';
import type { ReportFacts } from './problemReport.ts';

/**
 * Asynchronous only because the browser's hints are; the other facts are at hand.
 */
export const currentReportFacts = async (): Promise<ReportFacts> => {
  // The cast adds a field that the type may lack; it is optional because some browsers don't have
  // it.
  const { userAgent, userAgentData } = navigator as Navigator & { userAgentData?: UserAgentData };
  // Read before the wait for the hints, whereas the disguise setting and locale are read after it.
  // Without a mode the report says "?".
  const { accessMode } = bootState;
  return {
    ...(await describeUserAgent(userAgent, userAgentData)),
    appVersion: APP_VERSION,
    platform: detectPlatform(),
    schema: LATEST_SCHEMA_VERSION,
    accessMode: accessMode ? describeAccessMode(accessMode) : '?',
    disguiseOn: prefs.disguise,
    locale: activeLocale(),
  };
};
