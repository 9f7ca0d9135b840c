/** The small pictures of the nodes: the frame at the playhead, as it leaves each of them. */

import { useEffect, useState } from 'react';
import { projectLutIds } from '#shared/color/projectLuts.ts';
import type { Project } from '#shared/project.ts';
import { getLut, onLutsChanged } from '#window/engine/loaded/luts.ts';
import { onTracksChanged } from '#window/engine/loaded/tracks.ts';
import { preview } from '#window/engine/preview.ts';
import { get, useStore } from '#window/state/store.ts';

/** RGBA, the bottom row first. */
export type Shot = { pixels: Uint8Array; width: number; height: number };

const WIDTH = 208;
const NARROWEST = 120;
/** Pictures are taken once nothing has changed for so long, in milliseconds. */
const CALM = 240;
/** The fields of the store whose change makes the pictures outdated. */
const SHOWN = ['project', 'playhead', 'playing', 'gesture'] as const;

function shotSize({ width, height }: Project): Pick<Shot, 'width' | 'height'> {
  const aspect = width / height;
  const wide = aspect >= 1 ? WIDTH : Math.max(NARROWEST, Math.round(Math.min(WIDTH, 2 * WIDTH * aspect)));
  return { width: wide, height: Math.round(wide / aspect) };
}

/**
 * The shots by node id. A whole frame is drawn for each, so they are taken one by one while the window is idle, and
 * none while something plays or is being dragged.
 */
export function useShots(target: string, ids: string[]): ReadonlyMap<string, Shot> {
  const [shots, setShots] = useState<ReadonlyMap<string, Shot>>(new Map());
  const nodes = ids.join(' ');

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let idle = 0;
    /** LUTs that hadn't loaded yet when the last pictures were taken. */
    let awaited: string[] = [];

    const takeShots = ([id, ...others]: string[]) => {
      if (id === undefined) return;
      const size = shotSize(get().project);
      const pixels = preview.nodeShots(target, [id], size.width, size.height)?.get(id);
      if (!pixels) return;
      setShots((before) => new Map(before).set(id, { pixels, ...size }));
      idle = requestIdleCallback(() => takeShots(others), { timeout: CALM });
    };

    const restart = () => {
      clearTimeout(timer);
      cancelIdleCallback(idle);
      const { playing, gesture } = get();
      if (playing || gesture || !nodes) return;
      timer = setTimeout(() => {
        awaited = projectLutIds(get().project).filter((id) => !getLut(id));
        takeShots(nodes.split(' '));
      }, CALM);
    };

    /**
     * Only a LUT that the pictures waited for counts. The cards of the library load many others, which would delay the
     * pictures again and again.
     */
    const onLut = () => {
      const missing = awaited.filter((id) => !getLut(id));
      if (missing.length === awaited.length) return;
      awaited = missing;
      restart();
    };

    restart();
    const ends = [
      preview.onArrival(restart),
      onTracksChanged(restart),
      onLutsChanged(onLut),
      useStore.subscribe((now, before) => {
        if (SHOWN.some((field) => now[field] !== before[field])) restart();
      }),
    ];
    return () => {
      clearTimeout(timer);
      cancelIdleCallback(idle);
      for (const end of ends) end();
    };
  }, [target, nodes]);
  return shots;
}

/**
 * An upright picture is cropped more at the bottom, since faces are in its upper part: this share of the loss is at the
 * top.
 */
const UPPER = 0.25;

/** Fills the canvas with the picture, the right way up. */
export function paintShot(canvas: HTMLCanvasElement, { pixels, width, height }: Shot): void {
  const upright = new ImageData(width, height);
  const row = width * 4;
  for (let y = 0; y < height; y++)
    upright.data.set(pixels.subarray((height - 1 - y) * row, (height - y) * row), y * row);
  const whole = new OffscreenCanvas(width, height);
  whole.getContext('2d')?.putImageData(upright, 0, 0);

  const scale = Math.max(canvas.width / width, canvas.height / height);
  const [w, h] = [width * scale, height * scale];
  const context = canvas.getContext('2d');
  context?.clearRect(0, 0, canvas.width, canvas.height);
  context?.drawImage(whole, (canvas.width - w) / 2, (canvas.height - h) * UPPER, w, h);
}
