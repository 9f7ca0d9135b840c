/** A sequence as its tab and its card show it. */

import { useShallow } from 'zustand/react/shallow';
import { clock } from '#shared/timecode.ts';
import { type SequenceInfo, seqInfo } from '#shared/timeline/sequences.ts';
import { useStore } from '#window/state/store.ts';

/** Its summary; null when the project has no such sequence. */
export function useSequence(id: string): SequenceInfo | null {
  return useStore(useShallow((state) => seqInfo(state.project, id)));
}

export function formatLine({ width, height, fps, duration }: SequenceInfo): string {
  return `${width}×${height} · ${fps}fps · ${clock(duration)}`;
}
