/** Small pictures in galleries that are still until the pointer is on them. */

import { type RefObject, useEffect, useRef, useState } from 'react';
import { drawWhenSeen } from './drawWhenSeen.ts';

/** Times are in seconds. */
export type ThumbScene = {
  /** The moment that is shown while it is still. */
  rest: number;
  /** After this it begins again; null for what doesn't move. */
  round: number | null;
  paint(context: CanvasRenderingContext2D, t: number): void;
};

/**
 * Returns the ref for a scene's canvas. The scene is made when it is in view, and again whenever `make` is another
 * function.
 */
export function useThumbScene(make: () => ThumbScene, live: boolean): RefObject<HTMLCanvasElement | null> {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [scene, setScene] = useState<ThumbScene | null>(null);

  useEffect(() => {
    const element = canvas.current;
    return element ? drawWhenSeen(element, () => setScene(make())) : undefined;
  }, [make]);

  useEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context || !scene) return;
    const { rest, round } = scene;
    if (!live || round === null) return scene.paint(context, rest);

    const began = performance.now();
    let next = requestAnimationFrame(function move(now) {
      scene.paint(context, (Math.max(0, now - began) / 1000) % round);
      next = requestAnimationFrame(move);
    });
    return () => cancelAnimationFrame(next);
  }, [scene, live]);

  return canvas;
}
