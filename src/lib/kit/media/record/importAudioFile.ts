import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { MediaBudgetError, RECORDING_MAX_BYTES } from '../import/mediaLimits.ts';
import { pickFilesWithInput } from '../import/pickFilesWithInput.ts';
import { assertAudioDuration } from '../play/audioInfo.ts';
import { probePlayable } from './probePlayable.ts';
import { recordTexts } from './texts.ts';

/** Lets the person choose a recording. Answers undefined when there is none, or when they were told why. */
export const importAudioFile = async (): Promise<Uint8Array<ArrayBuffer> | undefined> => {
  const [file] = await pickFilesWithInput('audio/*');
  if (!file) return undefined;
  const bytes = await readAudio(file);
  if (typeof bytes !== 'string') return bytes;
  showToast(bytes, { kind: 'failed' });
  return undefined;
};

/** Answers with the reason in words when the file can't be taken. */
const readAudio = async (file: File) => {
  if (!file.type.startsWith('audio/')) return recordTexts.notAudio;
  if (file.size > RECORDING_MAX_BYTES) return recordTexts.recordingTooLarge;
  const bytes = new Uint8Array(await file.arrayBuffer());
  try {
    assertAudioDuration(bytes);
  } catch (error) {
    if (error instanceof MediaBudgetError) return recordTexts.recordingTooLong;
    throw error;
  }
  const verdict = await probePlayable(file, 'audio');
  if (verdict.playable) return bytes;
  return verdict.reason === 'not-media' ? recordTexts.notAudio : recordTexts.cannotPlayFormat;
};
