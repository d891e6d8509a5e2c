/** Poses as the screen names and shows them. */
import { texts } from '../texts.ts';
import type { ProgressPose } from '#lib/data/body/progressPhotos.ts';

const FIRST_POSE = 'front';

export const builtInPoseName = (id: string) => texts.poseNames[id] ?? '';
export const poseLabel = ({ id, name }: ProgressPose) => name || builtInPoseName(id);

export const poseLabelOf = (id: string, poses: readonly ProgressPose[]) => {
  const pose = poses.find((candidate) => candidate.id === id);
  return pose ? poseLabel(pose) : builtInPoseName(id);
};

/** The chosen one comes back when it is shown again. */
export const visiblePose = (chosen: string | undefined, poses: readonly ProgressPose[]) => {
  const visible = poses.filter(({ hidden }) => !hidden);
  return (visible.find(({ id }) => id === chosen) ?? visible[0])?.id ?? FIRST_POSE;
};
