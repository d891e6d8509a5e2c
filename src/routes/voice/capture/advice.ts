/** What would make a take a better one. */
import { captureTexts } from './texts.ts';
import type { QualityCheck, TakeQuality } from '#lib/audio/analysis/quality.ts';

/**
 * While somebody still reads, there is no need to tell them to go on. And before they speak, nobody
 * can say that the room is louder than they are.
 */
export const adviseLive = (report: TakeQuality | null): string[] => {
  if (!report) return [];
  const isSilent = report.voicedSeconds === 0;
  return adviseRetry(
    report.failed.filter((check) => check !== 'underRead' && !(isSilent && check === 'noise')),
  );
};

export const adviseRetry = (failed: readonly QualityCheck[]): string[] =>
  failed.map((check) => captureTexts.advice[check]);
