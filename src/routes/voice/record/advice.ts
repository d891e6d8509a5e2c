/** What would make a take a better one. */
import { captureTexts } from '../capture/texts.ts';
import type { QualityCheck, TakeQuality } from '#lib/audio/analysis/quality.ts';

/** While somebody still reads, there is no need to tell them to go on. */
export const adviseLive = (report: TakeQuality | null): string[] =>
  adviseRetry((report?.failed ?? []).filter((check) => check !== 'underRead'));

export const adviseRetry = (failed: readonly QualityCheck[]): string[] =>
  failed.map((check) => captureTexts.advice[check]);
