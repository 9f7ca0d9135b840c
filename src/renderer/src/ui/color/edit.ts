/** What the tabs of the colour panel share: which node they edit, and how they change its correction. */

import { createContext, useContext } from 'react';
import type { ColorLayer, Grade } from '#shared/color/grade.ts';
import { listOf } from '#shared/motion/keyPaths.ts';
import type { Clip } from '#shared/project.ts';
import { usePropNow } from '../parts/controls/usePropNow.ts';

type NodeEdit = {
  /** Changes the node's correction. `history` is off for what a drag does step by step. */
  edit: (change: (grade: Grade) => void, history?: boolean) => void;
  /** Undefined for node 1. */
  layer: ColorLayer | undefined;
};

export const EditContext = createContext<NodeEdit>({ edit: () => {}, layer: undefined });

export function useEdit(): NodeEdit {
  return useContext(EditContext);
}

/** The props of each tab; `grade` is the edited node's. */
export type TabProps = { clip: Clip; grade: Grade };

/** A value of the edited node. Values of node 1 may have keyframes: then it is the one at the playhead. */
export function useNodeValue(clip: Clip, path: string, plain: number): number {
  const { layer } = useEdit();
  const now = usePropNow(clip, path);
  return !layer && listOf(clip, path)?.length ? now : plain;
}
