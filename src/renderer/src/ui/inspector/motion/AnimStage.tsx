import { useCallback } from 'react';
import { PreviewStage, type StageProps } from './PreviewStage.tsx';
import { ANIM_ROUND, animFrames } from './stageFrames.ts';

type AnimStageProps = StageProps & {
  /** null for none. */
  id: string | null;
  /** Takes the clip out instead of in. */
  out: boolean;
};

/** An in or out animation. */
export function AnimStage({ id, out, ...stage }: AnimStageProps) {
  const frames = useCallback((words: string) => (id ? animFrames(id, words) : null), [id]);
  return <PreviewStage frames={frames} round={ANIM_ROUND} backwards={out} {...stage} />;
}
