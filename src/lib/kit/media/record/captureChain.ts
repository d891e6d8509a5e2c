/**
 * Tells what a voice went through on its way into a measurement: the device, the microphone, and
 * what was done to the sound. Two measurements compare only where this is the same.
 */

const SEPARATOR = ' | ';

export const describeCaptureChain = async (stream: MediaStream): Promise<string> => {
  const [track] = stream.getAudioTracks();
  const { echoCancellation, noiseSuppression, autoGainControl } = track?.getSettings() ?? {};
  const processing = [
    `ec=${switchState(echoCancellation)}`,
    `ns=${switchState(noiseSuppression)}`,
    `agc=${switchState(autoGainControl)}`,
  ].join(' ');
  return [namePart(await deviceModel()), namePart(track?.label), processing].join(SEPARATOR);
};

const switchState = (setting: unknown) => {
  if (setting === undefined) return '?';
  return setting ? 'on' : 'off';
};

const namePart = (name = '') => name.replaceAll('|', '/').trim() || 'unknown';

interface ClientHints {
  getHighEntropyValues(hints: readonly string[]): Promise<{ readonly model?: string }>;
}

const deviceModel = async () => {
  const { userAgentData } = navigator as { userAgentData?: ClientHints };
  const hinted = await userAgentData?.getHighEntropyValues(['model']).catch(() => undefined);
  return hinted?.model || modelFromUserAgent(navigator.userAgent);
};

export const modelFromUserAgent = (userAgent: string): string | undefined => {
  const android = /Android\s+[^;)]*;\s*([^)]*?)(?:\s+Build\/[^)]*)?\)/.exec(userAgent);
  return (android ?? /\(([^)]*)\)/.exec(userAgent))?.[1];
};

/**
 * Some browsers name no device, only versions of themselves and of the system. An update changes those, but
 * no microphone.
 */
const VERSIONS = /(?<=rv:|OS |OS X |Windows NT )[\d._]+/g;

const comparable = (chain: string) => {
  const [device, ...rest] = chain.split(SEPARATOR);
  return [device.replaceAll(VERSIONS, ''), ...rest];
};

/** What differs; undefined when nothing does. */
export const compareCaptureChains = (
  a: string | null | undefined,
  b: string | null | undefined,
): 'unrecorded' | 'processing' | 'device' | undefined => {
  if (!a || !b) return 'unrecorded';
  const [deviceA, microphoneA, processingA] = comparable(a);
  const [deviceB, microphoneB, processingB] = comparable(b);
  if (deviceA !== deviceB || microphoneA !== microphoneB) return 'device';
  return processingA === processingB ? undefined : 'processing';
};
