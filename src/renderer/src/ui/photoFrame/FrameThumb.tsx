/** The thumbnail of a photo frame, round a sample picture. It comes in over and over while the pointer is on it. */

import { useCallback } from 'react';
import { defaultFrame, type FrameStyle, frameMotion } from '#shared/layers/photoFrame.ts';
import { frameCanvases, paintFrame } from '#window/engine/photoFrame/paintFrame.ts';
import { type ThumbScene, useThumbScene } from '../parts/pictures/thumbScene.ts';
import { samplePicture } from './samplePicture.ts';

const WIDE = { w: 130, h: 100 };
/** A phone is mostly held upright. */
const HIGH = { w: 90, h: 170 };

/** Seconds. */
const SETTLED = 2;
const ROUND = 1.6;

function frameScene(style: FrameStyle): ThumbScene {
  const { w, h } = style === 'phone' ? HIGH : WIDE;
  const frame = { ...defaultFrame(style), caption: style === 'polaroid' ? 'Summer ☀\ufe0e' : '' };
  const picture = samplePicture(w, h);
  const { back, front } = frameCanvases();
  const { width, height } = paintFrame({ back, front }, frame, w, h);
  const side = Math.round(0.95 * Math.max(width, height));

  const paint: ThumbScene['paint'] = (context, local) => {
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
  return { rest: SETTLED, round: ROUND, paint };
}

export function FrameThumb({ style, live }: { style: FrameStyle; live: boolean }) {
  const make = useCallback(() => frameScene(style), [style]);
  return <canvas ref={useThumbScene(make, live)} />;
}
