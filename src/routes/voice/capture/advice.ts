/** What would make a take a better one. */
import { captureTexts } from './texts.ts';
import type { QualityCheck, TakeQuality } from '#lib/audio/analysis/quality.ts';

/**
 * While somebody still reads, there is no need to tell them to go on. And before they speak, nobody
 * can say that the room is louder than they are.
 */
export const adviseLive = (report: TakeQuality | null): string[] => {
  if (!report) return [];
  const isSilent = report.spokenSeconds === 0;
  return toAdvice(
    report.failed.filter((check) => check !== 'underRead' && !(isSilent && check === 'noise')),
  );
};

/** Quieter than any room with somebody in it who speaks. */
const DEAD_PEAK = 0.02;

/** A microphone that is muted or broken hears nothing, and no quieter place helps it. */
const isNothingHeard = ({ spokenSeconds, peak }: TakeQuality) =>
  spokenSeconds === 0 && peak < DEAD_PEAK;

export const adviseRetry = (report: TakeQuality): string[] =>
  isNothingHeard(report) ? [captureTexts.nothingHeard] : toAdvice(report.failed);

const toAdvice = (failed: readonly QualityCheck[]) =>
  failed.map((check) => captureTexts.advice[check]);
