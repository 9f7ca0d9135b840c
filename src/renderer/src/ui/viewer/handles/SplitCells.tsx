/** A split screen on the viewer: lines between its cells to drag, and cells that take media dropped on them. */

import { type PointerEvent, useEffect, useState } from 'react';
import { rotatePoint } from '#shared/geometry.ts';
import { shows } from '#shared/layers/kind.ts';
import { cellRects, type SplitHandle, type SplitScreen, splitHandles } from '#shared/layers/split.ts';
import { activeVisual } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import { lockedTracks } from '#shared/timeline/tracks.ts';
import { type EditorState, select, setSplitCell, setSplitLine, useStore } from '#window/state/store.ts';
import { dropTarget } from '../../bin/dropTarget.ts';
import { usePress } from '../../parts/input/gestures.ts';
import { ASSET_MIME } from '../../timeline/drops.ts';
import { clipBox, type OverlayProps } from '../clipOnScreen.ts';
import { cursorTowards, type PictureBox } from '../geometry.ts';
import { onlyPickedId, toolInUse } from '../tools.ts';
import css from './SplitCells.module.css';

/**
 * A clip whose `split` is certain to be there. The filter in `splitShown` narrows clips to it, so
 * the parts below need no check of their own.
 */
type SplitClip = Clip & { split: SplitScreen };

/** The picked split screen, or else the front-most one that is seen now. */
function splitShown(state: EditorState): SplitClip | null {
  const { project, playhead, playing } = state;
  if (playing) return null;
  const locked = lockedTracks(project);
  // Splits on locked tracks drop out here, so they get neither lines to drag nor cells to drop on.
  const seen = activeVisual(project, playhead).filter(({ trackId }) => !locked.has(trackId));
  const splits = seen.filter((clip): clip is SplitClip => shows(clip, 'split'));
  // A picked split wins even when another lies in front of it. Without one, the last in the list
  // is taken, and null when the list is empty.
  return splits.find(({ id }) => id === onlyPickedId(state)) ?? splits.at(-1) ?? null;
}

/**
 * Lines show only while the split is the one picked clip and no tool is in use. Cells show during
 * a drag from the bin, also for a split that is not picked.
 */
export function SplitCells({ frame }: OverlayProps) {
  const clip = useStore(splitShown);
  const isPicked = useStore((state) => onlyPickedId(state) === clip?.id && !toolInUse(state));
  const isDragging = useMediaDrag();
  const project = useStore((state) => state.project);
  // Stays at 0 while there is nothing to place, so that a moving playhead does not render this
  // again at each step.
  const playhead = useStore((state) => (clip && !state.playing ? state.playhead : 0));
  const box = clip && (isPicked || isDragging) ? clipBox(project, clip, frame, playhead) : null;
  if (!clip || !box) return null;
  const { x, y, w, h, rotation } = box;
  // Stands last in the transform, so the flip happens along the box's own axis before the box is
  // rotated.
  const mirror = clip.transform.flipH ? ' scaleX(-1)' : '';
  const transform = `translate(${x - w / 2}px, ${y - h / 2}px) rotate(${rotation}deg)${mirror}`;
  return (
    <div className={css.cells} style={{ width: w, height: h, transform }}>
      {isDragging ? <Cells clip={clip} /> : <Lines clip={clip} box={box} />}
    </div>
  );
}

/** Whether a media item is being dragged out of the bin. */
function useMediaDrag(): boolean {
  const [on, setOn] = useState(false);
  useEffect(() => {
    // On the window, this runs after the dragged element's own handlers have put their data in, so
    // the types can be read. `dragend` follows a drop as well as a drag that was given up.
    const started = ({ dataTransfer }: DragEvent) => setOn(!!dataTransfer?.types.includes(ASSET_MIME));
    const ended = () => setOn(false);
    addEventListener('dragstart', started);
    addEventListener('dragend', ended);
    return () => {
      removeEventListener('dragstart', started);
      removeEventListener('dragend', ended);
    };
  }, []);
  return on;
}

function percent(share: number): string {
  return `${100 * share}%`;
}

function Cells({ clip: { id, split } }: { clip: SplitClip }) {
  // The rectangles are shares of the split's box, so 0.25 becomes 25%. A cell's index is also what
  // `setSplitCell` knows it by.
  return cellRects(split.layout, split.lines).map(([x, y, w, h], index) => (
    <div
      // biome-ignore lint/suspicious/noArrayIndexKey: cells are known by their places
      key={index}
      className={css.cell}
      style={{ left: percent(x), top: percent(y), width: percent(w), height: percent(h) }}
      {...dropTarget({
        [ASSET_MIME]: (data) => {
          const asset = data.getData(ASSET_MIME);
          // A sound has no picture to fill a cell with, so dropping one changes nothing. The state
          // is read at the drop, without subscribing each cell to it.
          if (useStore.getState().project.assets[asset]?.kind === 'audio') return;
          setSplitCell(id, index, { asset });
          // Picks the split that was filled, so that its lines can show once the drag is over.
          select([id]);
        },
      })}
    />
  ));
}

function Lines({ clip, box }: { clip: SplitClip; box: PictureBox }) {
  const press = usePress();
  const { id, split, transform } = clip;
  const drag = (event: PointerEvent, { line, axis, at }: SplitHandle) => {
    if (event.button !== 0) return;
    event.stopPropagation();
    event.preventDefault();
    press(event, {
      onMove: (_, dx, dy) => {
        // Turns the pointer's way back into the box's own axes. In a box rotated by 90 degrees, 50
        // pixels down the screen are 50 along its x; with a width of 200, the line moves by 0.25.
        const moved = rotatePoint({ x: dx, y: dy }, -box.rotation);
        // In a flipped box the shares run from right to left, so a move to the right lowers them.
        const across = (transform.flipH ? -moved.x : moved.x) / box.w;
        // `at` is the line's place when the press began, and the distances count from there too,
        // so successive moves do not add up.
        setSplitLine(id, line, at + (axis === 'x' ? across : moved.y / box.h));
      },
    });
  };
  return splitHandles(split.layout, split.lines).map((handle) => {
    const { line, axis, at, from, to } = handle;
    // A line from 0.25 to 1 starts at 25% and is 75% long. With axis x it stands upright and moves
    // sideways; otherwise it lies flat and moves up and down.
    const [along, length] = [percent(from), percent(to - from)];
    return (
      <div
        key={line}
        className={css.line}
        data-axis={axis}
        style={{
          cursor: cursorTowards(box.rotation + (axis === 'x' ? 0 : 90)),
          ...(axis === 'x'
            ? { left: percent(at), top: along, height: length }
            : { top: percent(at), left: along, width: length }),
        }}
        onPointerDown={(event) => drag(event, handle)}
      />
    );
  });
}
