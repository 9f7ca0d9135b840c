/** Paints the backgrounds that consist of repeated shapes. */

import { alpha, fillDisc, mix } from '../drawing.ts';
import { type BackgroundScene, downGradient, fillAll, layBlurred, mixHex, radialGradient } from './scene.ts';

/** The height of the horizon, as a share of the frame's. */
const HORIZON = 0.46;
const CROSS_LINES = 14;
const FLOOR_LINES = 12;

/** The glow around the sun: its opacity at these shares of 1.75 times the sun's radius. */
const SUN_GLOW: [at: number, light: number][] = [
  [0.57, 0.5],
  [0.64, 0.31],
  [0.71, 0.16],
  [0.79, 0.07],
  [0.86, 0.02],
  [1, 0],
];

/** Paints a sun behind a floor with glowing lines that run towards the viewer. */
export function paintGridGround(scene: BackgroundScene): void {
  const { ctx, W, H, short, a, b, isLight } = scene;
  const horizon = HORIZON * H;
  ctx.fillStyle = downGradient(scene, 0, horizon, [
    [0, b, 0],
    [1, b, 0.55],
  ]);
  ctx.fillRect(0, 0, W, horizon);

  const radius = 0.22 * short;
  const sun = downGradient(scene, horizon - 2 * radius, horizon, [
    [0, mixHex(b, '#ffffff', 0.3), 1],
    [1, a, 1],
  ]);
  ctx.save();
  ctx.beginPath();
  ctx.rect(0, 0, W, horizon);
  ctx.clip();
  const glow = radialGradient(
    scene,
    W / 2,
    horizon,
    1.75 * radius,
    SUN_GLOW.map(([at, light]) => [at, a, light]),
  );
  fillDisc(ctx, W / 2, horizon, 1.75 * radius, glow);
  fillDisc(ctx, W / 2, horizon, radius, sun);
  ctx.restore();

  ctx.fillStyle = isLight ? '#ffffff' : '#05060a';
  ctx.fillRect(0, horizon, W, H - horizon);

  const lines = (scene: BackgroundScene) =>
    strokeLines(scene, (ctx) => {
      for (let i = -FLOOR_LINES; i <= FLOOR_LINES; i++) {
        ctx.moveTo(W / 2 + 0.02 * W * i, horizon);
        ctx.lineTo(W / 2 + 0.22 * W * i, H);
      }
    });
  floorGlow(scene, lines);
  lines(scene);
}

/** The glow is painted this wide, in pixels, and then stretched over the frame. */
const GLOW_SAMPLE = 4;

/** Paints the lines across that floor, which come nearer. */
export function paintGrid(scene: BackgroundScene): void {
  const { ctx, W, H, phase } = scene;
  const horizon = HORIZON * H;
  const lines = (scene: BackgroundScene) =>
    strokeLines(scene, (ctx) => {
      for (let i = 0; i < CROSS_LINES; i++) {
        const distance = CROSS_LINES - i - phase;
        const y = horizon + ((H - horizon) * 1.2) / distance;
        if (distance <= 0.15 || y > H + 2) continue;
        ctx.moveTo(-0.1 * W, y);
        ctx.lineTo(1.1 * W, y);
      }
    });
  // The glow is the same along a whole line, so a narrow part of it is enough.
  ctx.save();
  ctx.scale(W / GLOW_SAMPLE, 1);
  floorGlow({ ...scene, W: GLOW_SAMPLE }, lines);
  ctx.restore();
  lines(scene);
}

function strokeLines({ ctx, short, a }: BackgroundScene, trace: (ctx: BackgroundScene['ctx']) => void): void {
  ctx.strokeStyle = a;
  ctx.lineWidth = Math.max(1, 0.004 * short);
  ctx.beginPath();
  trace(ctx);
  ctx.stroke();
}

function floorGlow(scene: BackgroundScene, lines: (scene: BackgroundScene) => void): void {
  const { ctx, W, H, short } = scene;
  const spread = 0.01 * short;
  ctx.save();
  // There are no lines above the horizon.
  ctx.beginPath();
  ctx.rect(0, HORIZON * H - 3 * spread, W, H);
  ctx.clip();
  layBlurred(scene, spread, lines);
  ctx.restore();
}

/** Paints dots that grow in rings from the centre. */
export function paintDots({ ctx, W, H, long, short, a, b, turn }: BackgroundScene): void {
  const apart = short / 16;
  for (let y = apart / 2; y < H + apart; y += apart) {
    ctx.fillStyle = mix(a, b, y / H);
    for (let x = apart / 2; x < W + apart; x += apart) {
      const distance = Math.hypot(x - W / 2, y - H / 2) / long;
      const swell = 0.5 + 0.5 * Math.sin(6 * Math.PI * distance - turn);
      ctx.globalAlpha = 0.35 + 0.65 * swell;
      ctx.beginPath();
      ctx.arc(x, y, apart * (0.08 + 0.26 * swell), 0, 2 * Math.PI);
      ctx.fill();
    }
  }
}

const LAYERS = 5;
const WAVE_STEPS = 48;

/** Paints several layers of waves. */
export function paintWaves(scene: BackgroundScene): void {
  const { ctx, W, H, a, b, turn } = scene;
  fillAll(
    scene,
    downGradient(scene, 0, H, [
      [0, a, 0.15],
      [1, b, 0.35],
    ]),
  );
  for (let i = 0; i < LAYERS; i++) {
    const [crests, pace] = i % 2 === 0 ? [1, 2] : [2, 1];
    const [level, swing] = [H * (0.45 + 0.11 * i), H * (0.035 + 0.01 * i)];
    ctx.beginPath();
    ctx.moveTo(0, H);
    for (let step = 0; step <= WAVE_STEPS; step++) {
      const x = step / WAVE_STEPS;
      ctx.lineTo(W * x, level + swing * Math.sin(2 * Math.PI * crests * x - pace * turn + i));
    }
    ctx.lineTo(W, H);
    ctx.closePath();
    ctx.fillStyle = alpha(mixHex(a, b, i / (LAYERS - 1)), 0.35 + 0.12 * i);
    ctx.fill();
  }
}

/** Paints diagonal stripes that move sideways. */
export function paintStripes(scene: BackgroundScene): void {
  const { ctx, W, H, long, short, a, b, isClear, phase } = scene;
  if (!isClear) fillAll(scene, a);
  const width = 0.09 * short;
  const reach = 1.6 * long;
  ctx.translate(W / 2, H / 2);
  ctx.rotate(-Math.PI / 4);
  ctx.fillStyle = b;
  for (let x = -reach; x < reach; x += 2 * width) ctx.fillRect(x + 2 * width * phase, -reach, width, 2 * reach);
}

const RAYS = 16;

/** Paints rays that turn around the centre. */
export function paintRays(scene: BackgroundScene): void {
  const { ctx, W, H, long, a, b, isClear, phase } = scene;
  fillAll(
    scene,
    radialGradient(scene, W / 2, H / 2, 0.7 * long, [
      [0, mixHex(b, '#ffffff', 0.2), 1],
      [1, a, isClear ? 0 : 1],
    ]),
  );
  const step = (2 * Math.PI) / RAYS;
  ctx.translate(W / 2, H / 2);
  ctx.rotate(step * phase);
  ctx.beginPath();
  for (let ray = 0; ray < RAYS; ray++) {
    ctx.moveTo(0, 0);
    ctx.lineTo(long * Math.cos(ray * step), long * Math.sin(ray * step));
    ctx.lineTo(long * Math.cos((ray + 0.5) * step), long * Math.sin((ray + 0.5) * step));
  }
  ctx.fillStyle = alpha('#ffffff', 0.13);
  ctx.fill();
}
