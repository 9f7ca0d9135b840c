/** The stage: the frame with its picture, and what presses on it do. */

import {
  type ComponentType,
  type MouseEvent,
  type PointerEvent,
  useCallback,
  useEffect,
  useRef,
  useState,
} from 'react';
import type { Size } from '#shared/geometry.ts';
import type { Clip } from '#shared/project.ts';
import { lockedTracks } from '#shared/timeline/tracks.ts';
import { preview } from '#window/engine/preview.ts';
import { useT } from '#window/i18n/index.ts';
import { get, select, useStore } from '#window/state/store.ts';
import { openClipMenu } from '../menus/clipMenu.ts';
import { usePress } from '../parts/gestures.ts';
import { RefSplit } from '../refs/RefSplit.tsx';
import { CentreGuides } from './CentreGuides.tsx';
import { ColorSplit } from './ColorSplit.tsx';
import { dragClip } from './clipDrag.ts';
import { EmptyStage } from './EmptyStage.tsx';
import { clipsUnder, fitFrame } from './geometry.ts';
import { Picture } from './Picture.tsx';
import { Recording } from './Recording.tsx';
import { SelectionBox } from './SelectionBox.tsx';
import { SplitCells } from './SplitCells.tsx';
import { StretchDots } from './StretchDots.tsx';
import { SafeGuideOverlay } from './safe/SafeGuideOverlay.tsx';
import { Scopes } from './scopes/Scopes.tsx';
import { canTypeInto, TextEditor, typeInto } from './TextEditor.tsx';
import { toolInUse } from './tools.ts';
import css from './Viewer.module.css';
import { clipBox, type OverlayProps } from './viewed.ts';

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
];

function ToolOverlay(props: OverlayProps) {
  const Overlay = useStore(toolInUse)?.Overlay;
  return Overlay && <Overlay {...props} />;
}

/** Gives the inner size of the element that has the reference. */
function useRoom(): [(element: HTMLElement | null) => (() => void) | undefined, Size] {
  const [room, setRoom] = useState<Size>({ width: 0, height: 0 });
  const watch = useCallback((element: HTMLElement | null) => {
    if (!element) return undefined;
    const measure = () => setRoom({ width: element.clientWidth, height: element.clientHeight });
    measure();
    const size = new ResizeObserver(measure);
    size.observe(element);
    return () => size.disconnect();
  }, []);
  return [watch, room];
}

export function Stage() {
  const t = useT();
  const press = usePress();
  const [stage, room] = useRoom();
  const width = useStore((state) => state.project.width);
  const height = useStore((state) => state.project.height);
  const frame = fitFrame({ width, height }, room);
  const picture = useRef<HTMLDivElement>(null);

  useEffect(() => preview.setViewport(frame.width, frame.height), [frame.width, frame.height]);

  const pointAt: OverlayProps['pointAt'] = ({ clientX, clientY }) => {
    const { left = 0, top = 0 } = picture.current?.getBoundingClientRect() ?? {};
    return { x: clientX - left, y: clientY - top };
  };
  const under = (event: MouseEvent): Clip[] => {
    const { project, playhead } = get();
    return clipsUnder(pointAt(event), project, playhead, (clip) => clipBox(project, clip, frame, playhead));
  };
  /** The front-most one that may be changed. */
  const clipUnder = (event: MouseEvent): Clip | undefined => {
    const locked = lockedTracks(get().project);
    return under(event).find((clip) => !locked.has(clip.trackId));
  };

  const onPointerDown = (event: PointerEvent) => {
    if (event.button !== 0 || get().playing) return;
    const clip = clipUnder(event);
    select(clip ? [clip.id] : []);
    if (clip) dragClip(event, clip, frame, press);
  };
  const onDoubleClick = (event: MouseEvent) => {
    if (get().playing) return;
    const clip = clipUnder(event);
    if (!clip || !canTypeInto(clip)) return;
    event.preventDefault();
    typeInto(clip.id);
  };
  const onContextMenu = (event: MouseEvent) => {
    event.preventDefault();
    const [clip] = under(event);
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
        <Picture />
        {OVERLAYS.map(({ name, Overlay }) => (
          <Overlay key={name} frame={frame} pointAt={pointAt} />
        ))}
      </div>
      <EmptyStage />
      <Scopes />
    </div>
  );
}
