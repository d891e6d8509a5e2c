/** A plain text about the running app for a message to support. It holds nothing of the journal. */
import type { Locale } from '#lib/messages/locale.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import type { Platform } from '#lib/native/platform.ts';
import type { CrashRecord } from '#lib/shell/crash/crashRecords.ts';
import type { UserAgentDescription } from './describeUserAgent.ts';
import { texts } from './texts.ts';

/**
 * The browser, system and device come from the description; the rest is known to the app itself.
 */
export interface ReportFacts extends UserAgentDescription {
  readonly appVersion: string;
  readonly platform: Platform;
  readonly schema: number;
  readonly accessMode: string;
  readonly disguiseOn: boolean;
  readonly locale: Locale;
}

/** A setting of whoever builds the release; without it the person fills in the address. */
const SUPPORT_ADDRESS: string = import.meta.env.VITE_SUPPORT_ADDRESS ?? '';

/**
 * Keyed by the full Platform type, so a new platform fails type checking until it has a name here.
 */
const PLATFORM_NAMES: Readonly<Record<Platform, string>> = { android: 'Android', web: 'Web' };
/**
 * Each language is named in itself, whatever language the report is in.
 */
const LANGUAGE_NAMES: Readonly<Record<Locale, string>> = { en: 'English', pl: 'Polski' };

/**
 * Builds one line for each fact, then the last crash if there is one, then the question to answer.
 * An empty device leaves out its whole line.
 */
export const buildProblemReport = (facts: ReportFacts, lastError?: CrashRecord): string => {
  const { labels } = texts;
  const lines = [
    `${labels.version}: ${facts.appVersion}`,
    `${labels.platform}: ${PLATFORM_NAMES[facts.platform]}`,
    ...(facts.device ? [`${labels.device}: ${facts.device}`] : []),
    `${facts.platform === 'web' ? labels.browser : labels.webView}: ${facts.browser}`,
    `${labels.system}: ${facts.os}`,
    `${labels.schema}: ${facts.schema}`,
    `${labels.access}: ${facts.accessMode}`,
    `${labels.disguise}: ${facts.disguiseOn ? texts.on : texts.off}`,
    `${labels.language}: ${LANGUAGE_NAMES[facts.locale]}`,
  ];
  if (lastError) {
    // This version is the one that crashed, which can be older than the running one named at the
    // top.
    const { type, appVersion, day, frames } = lastError;
    lines.push('', `${labels.lastError}: ${type} (${appVersion}, ${day})`);
    lines.push(...frames.map((frame) => `  ${frame}`));
  }
  // The last empty entry ends the text with a line break, so the person starts writing below the
  // question.
  return [...lines, '', `${labels.whatHappened}:`, ''].join('\n');
};

/**
 * Mail links want line breaks as CRLF. encodeURIComponent writes a space as %20, where
 * URLSearchParams would write a "+" that mail programs may show as it is.
 */
export const problemReportMailto = (report: string): string => {
  const subject = encodeURIComponent(texts.emailSubject(sharedMessages.appName));
  return `mailto:${SUPPORT_ADDRESS}?subject=${subject}&body=${encodeURIComponent(report.replaceAll('\n', '\r\n'))}`;
};
