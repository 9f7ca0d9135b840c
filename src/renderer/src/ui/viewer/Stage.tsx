/** The stage: the frame with its picture, and what presses on it do. */

import { type ComponentType, type MouseEvent, type PointerEvent, useEffect, useRef } from 'react';
import type { Clip } from '#shared/project.ts';
import { lockedTracks } from '#shared/timeline/tracks.ts';
import { preview } from '#window/engine/preview.ts';
import { useT } from '#window/i18n/index.ts';
import { seenIn } from '#window/state/layers/frameChange.ts';
import { get, select, useStore } from '#window/state/store.ts';
import { pressItem } from '../frame/presses.ts';
import { openClipMenu } from '../menus/clipMenu.ts';
import { usePress } from '../parts/input/gestures.ts';
import { RefSplit } from '../refs/RefSplit.tsx';
import { clipBox, type OverlayProps } from './clipOnScreen.ts';
import { EmptyStage } from './EmptyStage.tsx';
import { clipsUnder } from './geometry.ts';
import { CentreGuides } from './handles/CentreGuides.tsx';
import { ColorSplit } from './handles/ColorSplit.tsx';
import { dragClip } from './handles/clipDrag.ts';
import { SelectionBox } from './handles/SelectionBox.tsx';
import { SplitCells } from './handles/SplitCells.tsx';
import { StretchDots } from './handles/StretchDots.tsx';
import { LostFootageNote } from './LostFootageNote.tsx';
import { PreviewCanvas } from './PreviewCanvas.tsx';
import { Recording } from './Recording.tsx';
import { SafeGuideOverlay } from './safe/SafeGuideOverlay.tsx';
import { Scopes } from './scopes/Scopes.tsx';
import { TextEditor } from './TextEditor.tsx';
import { toolInUse } from './tools.ts';
import { missWords, typeInto } from './typeInto.ts';
import { useFrame } from './useFrame.ts';
import css from './Viewer.module.css';

/**
 * What lies over the picture, the lowest first. Each shows itself while it has something to show; a tool that wants the
 * presses for itself covers the picture.
 */
const OVERLAYS: readonly { name: string; Overlay: ComponentType<OverlayProps> }[] = [
  { name: 'safe', Overlay: SafeGuideOverlay },
  { name: 'guides', Overlay: CentreGuides },
  { name: 'selection', Overlay: SelectionBox },
  { name: 'cells', Overlay: SplitCells },
  { name: 'stretch', Overlay: StretchDots },
  { name: 'tool', Overlay: ToolOverlay },
  { name: 'split', Overlay: ColorSplit },
  { name: 'reference', Overlay: RefSplit },
  { name: 'text', Overlay: TextEditor },
  { name: 'recording', Overlay: Recording },
  { name: 'letGo', Overlay: LostFootageNote },
];

function ToolOverlay(props: OverlayProps) {
  const tool = useStore(toolInUse);
  if (!tool) return null;
  const { Overlay, remove = () => {} } = tool;
  return (
    <div className={css.tool} onPointerDownCapture={() => pressItem(remove)}>
      <Overlay {...props} />
    </div>
  );
}

export function Stage() {
  const t = useT();
  const press = usePress();
  const [stage, frame] = useFrame();
  const picture = useRef<HTMLDivElement>(null);

  useEffect(() => preview.setViewport(frame.width, frame.height), [frame.width, frame.height]);

  const pointAt: OverlayProps['pointAt'] = ({ clientX, clientY }) => {
    const { left = 0, top = 0 } = picture.current?.getBoundingClientRect() ?? {};
    return { x: clientX - left, y: clientY - top };
  };
  /**
   * The clip that a press is for: the front-most one there. But the layer of a caption or a name is much wider than its
   * words, and beside them, a press is for a small picture behind it. On a large picture, it has only missed the words.
   */
  const clipUnder = (event: MouseEvent, locked: ReadonlySet<string>): Clip | undefined => {
    const { project, playhead } = get();
    const layerBox = (clip: Clip) => clipBox(project, clip, frame, playhead);
    const seenBox = (clip: Clip) => clipBox(project, clip, frame, playhead, seenIn);
    const [front, seen] = [layerBox, seenBox].map((boxOf) =>
      clipsUnder(pointAt(event), project, playhead, boxOf).find(({ trackId }) => !locked.has(trackId)),
    );
    const widthOf = (clip: Clip | undefined) => (clip && layerBox(clip)?.w) ?? 0;
    return seen && widthOf(seen) < widthOf(front) / 2 ? seen : front;
  };

  const onPointerDown = (event: PointerEvent) => {
    if (event.button !== 0 || get().playing) return;
    const clip = clipUnder(event, lockedTracks(get().project));
    select(clip ? [clip.id] : []);
    if (clip) dragClip(event, clip, frame, press);
  };
  const onDoubleClick = (event: MouseEvent) => {
    if (get().playing) return;
    const clip = clipUnder(event, lockedTracks(get().project));
    if (clip) typeInto(clip.id);
    if (clip?.kind !== 'text') missWords();
  };
  const onContextMenu = (event: MouseEvent) => {
    event.preventDefault();
    const clip = clipUnder(event, new Set());
    if (clip) openClipMenu(event, clip, t);
  };

  return (
    <div
      ref={stage}
      className={css.stage}
      onPointerDown={onPointerDown}
      onDoubleClick={onDoubleClick}
      onContextMenu={onContextMenu}
    >
      <div ref={picture} className={css.frame} style={{ width: frame.width, height: frame.height }}>
        <PreviewCanvas />
        {OVERLAYS.map(({ name, Overlay }) => (
          <Overlay key={name} frame={frame} pointAt={pointAt} />
        ))}
      </div>
      <EmptyStage />
      <Scopes />
    </div>
  );
}
