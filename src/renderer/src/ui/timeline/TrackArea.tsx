/** The scrolling part of the timeline: the ruler, the tracks and their marks, and what the pointer does on them. */

import { type DragEvent, type MouseEvent, type PointerEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
import { seqDuration } from '#shared/timeline/sequences.ts';
import { useT } from '#window/i18n/index.ts';
import { get, openMenu, openSequence, seek, select, useStore } from '#window/state/store.ts';
import { openClipMenu } from '../menus/clipMenu.ts';
import { timelineMenuItems } from '../menus/timelineMenu.ts';
import { usePress } from '../parts/input/gestures.ts';
import { typeInto } from '../viewer/typeInto.ts';
import { pressClip, removePointAt } from './clips/clipDrag.ts';
import { noteHoveredClip, thinClipAt } from './clips/thinClips.ts';
import { allowDrop, type DropTarget, handleDrop } from './drops.ts';
import { isZone } from './newTracks.ts';
import { Playhead, RecordingBand } from './Playhead.tsx';
import { Markers, RangeBand, RangeLines, SnapGuide, showSnapGuide } from './RangeMarks.tsx';
import { Ruler } from './Ruler.tsx';
import { Sheet } from './Sheet.tsx';
import css from './Timeline.module.css';
import { Tracks } from './Tracks.tsx';
import { HEADER_WIDTH, timelineArea } from './timelineArea.ts';
import { readView, scrollAfterZoom, timeAtClientX, zoomAround } from './view.ts';

/** Zoom per unit of wheel movement. */
const WHEEL_ZOOM = 0.01;

function onWheel(event: WheelEvent): void {
  const { deltaX, deltaY, clientX } = event;
  if (event.ctrlKey || event.metaKey) zoomAround(Math.exp(-deltaY * WHEEL_ZOOM), clientX);
  else if (event.altKey) timelineArea.current?.scrollBy({ left: deltaY || deltaX });
  else return;
  event.preventDefault();
}

function attach(area: HTMLElement | null): (() => void) | undefined {
  if (!area) return undefined;
  timelineArea.current = area;
  readView();
  const observer = new ResizeObserver(readView);
  observer.observe(area);
  // React's wheel handlers can't prevent the scrolling.
  area.addEventListener('wheel', onWheel, { passive: false });
  return () => {
    observer.disconnect();
    area.removeEventListener('wheel', onWheel);
    timelineArea.current = null;
  };
}

/**
 * What lies under the pointer: the clip with the element that shows its place, the lane, and whether this part handles
 * presses itself.
 */
function itemUnder({ target, clientX }: Pick<globalThis.MouseEvent, 'target' | 'clientX'>) {
  const around = (selector: string) => (target instanceof Element ? target.closest<HTMLElement>(selector) : null);
  const block = around('[data-clip-id]');
  // Only a `div`: during a drag, the body has this attribute too.
  const row = around('div[data-track-id], div[data-newtrack]');
  const { clipId = '' } = block?.dataset ?? {};
  return {
    view: block ?? row,
    clip: block ? get().project.clips[clipId] : thinClipAt(row?.dataset.trackId ?? '', clientX),
    lane: row,
    takesPresses: around('[data-still]') !== null,
  };
}

function dropTargetOf({ dataset }: HTMLElement): DropTarget | null {
  if (dataset.trackId) return { trackId: dataset.trackId };
  return isZone(dataset.newtrack) ? { newTrack: dataset.newtrack } : null;
}

export function TrackArea() {
  const t = useT();
  const press = usePress();
  const tool = useStore((state) => state.tool);
  const over = useRef<HTMLElement | null>(null);

  const onPointerDown = (event: PointerEvent) => {
    const { view, clip, lane: row, takesPresses } = itemUnder(event.nativeEvent);
    if (view && clip) {
      pressClip(event, clip, view, press);
      return;
    }
    // The scroll bars belong to the area itself.
    if (takesPresses || event.target === event.currentTarget) return;
    select([]);
    if (row && event.button === 0) seek(timeAtClientX(event.clientX));
  };

  const onPointerMove = (event: PointerEvent) => noteHoveredClip(itemUnder(event.nativeEvent).clip);

  const onContextMenu = (event: MouseEvent) => {
    event.preventDefault();
    const { clip, lane: row, takesPresses } = itemUnder(event.nativeEvent);
    if (clip) {
      openClipMenu(event, clip, t);
      return;
    }
    if (takesPresses || !row) return;
    const time = timeAtClientX(event.clientX);
    seek(time);
    openMenu(event.clientX, event.clientY, timelineMenuItems(t, row.dataset.trackId, time));
  };

  const onDoubleClick = (event: MouseEvent) => {
    const { view, clip } = itemUnder(event.nativeEvent);
    if (view && clip && removePointAt(event, clip, view)) return;
    if (clip?.nest) openSequence(clip.nest.seqId);
    else if (clip && tool === 'select') typeInto(clip.id);
  };

  /** Marks the lane that a drop would reach. */
  const mark = (row: HTMLElement | null) => {
    if (!row) showSnapGuide(null);
    if (row === over.current) return;
    over.current?.removeAttribute('data-over');
    row?.setAttribute('data-over', '');
    over.current = row;
  };
  const onDragOver = (event: DragEvent) => {
    const { lane: row } = itemUnder(event.nativeEvent);
    mark(row && allowDrop(event) ? row : null);
  };
  const onDragLeave = ({ currentTarget, relatedTarget }: DragEvent) => {
    if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) mark(null);
  };
  const onDrop = (event: DragEvent) => {
    const { lane: row } = itemUnder(event.nativeEvent);
    const target = row && dropTargetOf(row);
    mark(null);
    if (target) handleDrop(event, target);
  };

  return (
    <div
      ref={attach}
      className={css.area}
      data-tool={tool}
      onScroll={readView}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onContextMenu={onContextMenu}
      onDoubleClick={onDoubleClick}
      onDragOver={onDragOver}
      onDragLeave={onDragLeave}
      onDrop={onDrop}
    >
      <Content>
        <div className={css.corner} data-still />
        <div className={css.top} data-still>
          <div className={css.times}>
            <Ruler />
            <Sheet>
              <RangeBand />
              <RecordingBand />
              <Markers />
            </Sheet>
          </div>
        </div>
        <Tracks />
        <div className={css.marks}>
          <Sheet>
            <RangeLines />
            <SnapGuide />
          </Sheet>
          <Playhead />
        </div>
      </Content>
    </div>
  );
}

/** How far the lanes run on after the last clip. */
const SECONDS_AFTER = 20;
const PIXELS_AFTER = 200;

function Content({ children }: { children: ReactNode }) {
  const width = useStore((state) => (seqDuration(state.project.clips) + SECONDS_AFTER) * state.pps + PIXELS_AFTER);
  useLayoutEffect(scrollAfterZoom);
  return (
    <div className={css.content} style={{ width: `max(100%, ${HEADER_WIDTH + width}px)` }}>
      {children}
    </div>
  );
}
