/** The device's camera, and single frames of its picture. */
import { encodeJpeg, openSurface } from '../drawingSurface.ts';

export type CameraFacing = 'user' | 'environment';

/** Width to height: a person standing fits in well. */
const PROGRESS_PHOTO_ASPECT = 3 / 4;
const IDEAL_EDGE = 1920;
const FRAME_QUALITY = 0.92;

/** None where there is no camera, or where the app may not use it. */
export const openPoseCamera = async (facing: CameraFacing): Promise<MediaStream | undefined> => {
  try {
    return await navigator.mediaDevices?.getUserMedia({
      audio: false,
      video: {
        facingMode: { ideal: facing },
        width: { ideal: IDEAL_EDGE },
        height: { ideal: IDEAL_EDGE },
      },
    });
  } catch (error) {
    console.error('the progress photo camera could not be opened', error);
    return undefined;
  }
};

export const stopCameraStream = (stream: MediaStream | undefined) =>
  stream?.getTracks().forEach((track) => track.stop());

/** The largest part of the middle that has this shape. */
export const centreCrop = (width: number, height: number, aspect: number) => {
  const cropWidth = Math.min(width, height * aspect);
  const cropHeight = Math.min(height, width / aspect);
  return {
    x: Math.round((width - cropWidth) / 2),
    y: Math.round((height - cropHeight) / 2),
    width: Math.round(cropWidth),
    height: Math.round(cropHeight),
  };
};

/** What the person sees in the camera's frame, in the camera's own pixels. */
export const captureProgressFrame = async (video: HTMLVideoElement) => {
  const { x, y, width, height } = centreCrop(
    video.videoWidth,
    video.videoHeight,
    PROGRESS_PHOTO_ASPECT,
  );
  const { surface, context } = openSurface(width, height, 'take a photo');
  context.drawImage(video, x, y, width, height, 0, 0, width, height);
  return encodeJpeg(surface, FRAME_QUALITY);
};
