/** A photo frame in small, round a picture of an evening, that comes in over and over while the pointer is on it. */

import { useEffect, useRef, useState } from 'react';
import { defaultFrame, type FrameStyle, frameMotion } from '#shared/layers/photoFrame.ts';
import { frameCanvases, paintFrame } from '#window/engine/photoFrame/paintFrame.ts';
import { drawSeen } from '../parts/drawSeen.ts';
import { samplePicture } from './samplePicture.ts';

const WIDE = { w: 130, h: 100 };
/** A phone is mostly held upright. */
const HIGH = { w: 90, h: 170 };

/** Seconds. */
const SETTLED = 2;
const ROUND = 1.6;

/** Paints the thumbnail as it is so many seconds after the clip began. */
type Paint = (context: CanvasRenderingContext2D, local: number) => void;

function frameScene(style: FrameStyle): Paint {
  const { w, h } = style === 'phone' ? HIGH : WIDE;
  const frame = { ...defaultFrame(style), caption: style === 'polaroid' ? 'Summer ☀\ufe0e' : '' };
  const picture = samplePicture(w, h);
  const { back, front } = frameCanvases();
  const { width, height } = paintFrame({ back, front }, frame, w, h);
  const side = Math.round(0.95 * Math.max(width, height));

  return (context, local) => {
    const { scale, rotation, dy, alpha } = frameMotion(frame, local);
    context.canvas.width = side;
    context.canvas.height = side;
    context.globalAlpha = alpha;
    context.translate(side / 2, side / 2 + dy * height * 0.5);
    context.rotate((rotation * Math.PI) / 180);
    context.scale(scale * 0.82, scale * 0.82);
    context.drawImage(back, -width / 2, -height / 2, width, height);
    context.drawImage(picture, -w / 2, -h / 2);
    context.drawImage(front, -width / 2, -height / 2, width, height);
  };
}

export function FrameThumb({ style, live }: { style: FrameStyle; live: boolean }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [scene, setScene] = useState<{ paint: Paint } | null>(null);

  useEffect(() => {
    const element = canvas.current;
    return element ? drawSeen(element, () => setScene({ paint: frameScene(style) })) : undefined;
  }, [style]);

  useEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context || !scene) return;
    if (!live) return scene.paint(context, SETTLED);

    const began = performance.now();
    let next = requestAnimationFrame(function move(now) {
      scene.paint(context, (Math.max(0, now - began) / 1000) % ROUND);
      next = requestAnimationFrame(move);
    });
    return () => cancelAnimationFrame(next);
  }, [scene, live]);

  return <canvas ref={canvas} />;
}
