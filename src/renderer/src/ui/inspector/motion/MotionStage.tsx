import { useCallback } from 'react';
import type { MotionPreset, Strength } from '#shared/motion/motionPresets.ts';
import { useStore } from '#window/state/store.ts';
import { PreviewStage, type StageProps } from './PreviewStage.tsx';
import { MOTION_ROUND, motionFrames } from './stageFrames.ts';

type MotionStageProps = StageProps & { preset: MotionPreset | null; strength: Strength };

/** A ready motion, as its keyframes would run on a clip of this project. */
export function MotionStage({ preset, strength, ...stage }: MotionStageProps) {
  const width = useStore((state) => state.project.width);
  const height = useStore((state) => state.project.height);
  const frames = useCallback(
    () => preset && motionFrames(preset, strength, width, height),
    [preset, strength, width, height],
  );
  return <PreviewStage frames={frames} round={MOTION_ROUND} {...stage} />;
}
