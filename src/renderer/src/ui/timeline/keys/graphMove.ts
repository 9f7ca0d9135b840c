/** Moving a keyframe or a handle of the value graph, by the pointer or by keys. */

import { handlesOf } from '#shared/motion/keyframes.ts';
import { listOf } from '#shared/motion/keyPaths.ts';
import { secondAt, timeOfSecond } from '#shared/motion/ramp.ts';
import type { Clip } from '#shared/project.ts';
import { selectKeys, setKeyHandle, setKeyPoint } from '#window/state/store.ts';
import { type Grip, handleTime, rise, type ValueRange } from './graph.ts';

/** Moves by timeline seconds and by a value, both counted from where the part was at first. */
export type Move = (seconds: number, value: number) => void;

export function gripMove(clip: Clip, prop: string, { side, index }: Grip, range: ValueRange): Move {
  const list = listOf(clip, prop) ?? [];
  if (side === 'key') {
    const { t, v } = list[index]!;
    const at = timeOfSecond(clip, t);
    return (seconds, value) => {
      const name = setKeyPoint(clip.id, prop, index, v + value, seconds ? at + seconds : undefined);
      if (name) selectKeys(clip.id, [name]);
    };
  }
  const first = side === 'out' ? index : index - 1;
  const a = list[first]!;
  const b = list[first + 1]!;
  const [share, change] = handlesOf(list, first)![side === 'out' ? 0 : 1];
  const at = timeOfSecond(clip, handleTime(a, b, share));
  const height = rise(a, b, range);
  return (seconds, value) => {
    const x = (secondAt(clip, at + seconds) - a.t) / (b.t - a.t);
    setKeyHandle(clip.id, prop, index, side, [x, change + value / height]);
  };
}
