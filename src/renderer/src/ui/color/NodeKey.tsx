/** The keyframe button of a value. Only the values of a clip's node 1 can have keyframes. */

import { WHOLE_VIDEO } from '#shared/color/grade.ts';
import { EXTRA } from '#shared/motion/extraProps.ts';
import type { Clip } from '#shared/project.ts';
import { KeyButton } from '../parts/controls/KeyButton.tsx';
import { useEdit } from './edit.ts';

export function NodeKey({ clip, path }: { clip: Clip; path: string }) {
  const { layer } = useEdit();
  if (layer || clip.id === WHOLE_VIDEO || !EXTRA[path]) return null;
  return <KeyButton clip={clip} prop={path} />;
}
