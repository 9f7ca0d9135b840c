/** Shows a transition on the two pictures that meet at the clip's start. */

import { useLayoutEffect, useRef, useState } from 'react';
import type { Size } from '#shared/geometry.ts';
import { fitSize } from '#shared/motion/clipTime.ts';
import { footageTime } from '#shared/motion/ramp.ts';
import type { TransitionId } from '#shared/motion/transitions.ts';
import { clamp } from '#shared/numbers.ts';
import type { Asset, Clip } from '#shared/project.ts';
import { clipBefore } from '#shared/timeline/adjacentClips.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { drawTransitionPreview } from '#window/engine/frame/transitionPreview.ts';
import { useStore } from '#window/state/store.ts';
import { prepareCanvas, token, usePixelRatio } from '../../parts/pictures/canvas.ts';
import { pictureAt, useFilesRead } from '../../timeline/files.ts';
import { StageFrame } from './PreviewStage.tsx';

/** The room for the picture, in pixels. */
const WIDE = 260;
const HIGH = 90;

/** Seconds before and after the transition. */
const BEFORE = 0.3;
const AFTER = 0.6;

/** Draws what a clip shows at timeline time `t`, from the film strip or the thumbnail of its file. */
function paintFace(canvas: CanvasRenderingContext2D, frame: Size, clip: Clip, asset: Asset | undefined, t: number) {
  const { width, height } = fitSize(frame, asset?.width, asset?.height);
  const box = [(frame.width - width) / 2, (frame.height - height) / 2, width, height] as const;
  const strip = asset?.strip;
  const tiles = strip && pictureAt(strip.path);
  const picture = asset?.thumb && pictureAt(asset.thumb);
  if (tiles) {
    const { count, tileW, tileH, interval } = strip;
    const tile = clamp(Math.floor(footageTime(clip, t) / interval), 0, count - 1);
    canvas.drawImage(tiles, tile * tileW, 0, tileW, tileH, ...box);
  } else if (picture) canvas.drawImage(picture, ...box);
  else {
    canvas.fillStyle = token(`--clip-${clip.nest ? 'nest' : clip.kind}`);
    canvas.fillRect(...box);
  }
}

type CutStageProps = {
  clip: Clip;
  /** null for a plain cut. */
  id: TransitionId | null;
  duration: number;
  pointed: boolean;
  caption: string;
};

export function CutStage({ clip, id, duration, pointed, caption }: CutStageProps) {
  const box = useRef<HTMLCanvasElement>(null);
  const [over, setOver] = useState(false);
  const before = useStore(({ project }) => clipBefore(project, clip));
  const assets = useStore(({ project }) => project.assets);
  const shape = useStore(({ project }) => project.width / project.height);
  usePixelRatio();
  useFilesRead();
  const plays = pointed || over;
  const frame = { width: clamp(HIGH * shape, 1, WIDE), height: clamp(WIDE / shape, 1, HIGH) };

  useLayoutEffect(() => {
    const { current } = box;
    if (!current) return;
    /** Draws the moment that lies so many seconds after the cut. */
    const draw = (since: number) => {
      const canvas = prepareCanvas(current, frame.width, frame.height);
      if (!canvas) return;
      canvas.fillStyle = '#000';
      canvas.fillRect(0, 0, frame.width, frame.height);
      const shown = since < 0 ? before : clip;
      if (!shown) return;
      paintFace(canvas, frame, shown, assets[shown.assetId ?? ''], since < 0 ? clipEnd(shown) : shown.start);
      const u = (2 * since) / duration;
      const moved = id && Math.abs(u) < 1 && drawTransitionPreview(current, id, u, clip.start + since);
      if (moved) canvas.drawImage(moved, 0, 0, frame.width, frame.height);
    };
    if (!plays) {
      draw(duration);
      return;
    }
    const begun = performance.now();
    let next = 0;
    const play = (now: number) => {
      const played = Math.max(0, now - begun) / 1000;
      draw((played % (BEFORE + duration + AFTER)) - BEFORE - duration / 2);
      next = requestAnimationFrame(play);
    };
    play(begun);
    return () => cancelAnimationFrame(next);
  });
  return (
    <StageFrame caption={caption} onPoint={setOver}>
      <canvas ref={box} style={frame} />
    </StageFrame>
  );
}
