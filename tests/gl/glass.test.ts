/** Passes that draw on everything below: panels of glass and solid letters. And faces that are changed. */

import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { DEFAULT_GLASS, type Glass } from '#shared/layers/glass.ts';
import { type FaceRegions, newRetouch, type Retouch } from '#shared/layers/retouch.ts';
import { DEFAULT_TEXT3D, type Text3D } from '#shared/layers/text3d.ts';
import { BLACK, BLUE, expectColors, RED } from './colors.ts';
import type * as Kit from './kit.ts';
import { openPage, type TestPage } from './page.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/kit.ts');
});
afterAll(() => page.close());

type Point = [x: number, y: number];
type Seen = [...Point, color: readonly number[]][];

describe('a panel of glass', () => {
  /** Bends, lights and hides nothing. */
  const CLEAR: Glass = {
    ...DEFAULT_GLASS,
    radius: 0,
    blur: 0,
    refract: 0,
    tintAmount: 0,
    light: 0,
    edge: 0,
    shadow: 0,
    grain: 0,
  };
  const DYED = { tint: '#0000ff', tintAmount: 1 };

  /** In the middle of the frame, 120 × 80, over red that is black from x = 160 on. */
  test.each<[what: string, look: Partial<Glass>, place: Partial<Kit.GlassDraw>, seen: Seen]>([
    [
      'shows what is behind it',
      {},
      {},
      [
        [140, 90, RED],
        [180, 90, BLACK],
      ],
    ],
    [
      'has its own colour',
      { ...DYED, tintAmount: 0.5 },
      {},
      [
        [140, 90, [128, 0, 128]],
        [95, 90, RED],
      ],
    ],
    ['lets its picture through by its opacity', DYED, { opacity: 0.5 }, [[180, 90, [0, 0, 128]]]],
    [
      'blurs what is behind it only',
      { blur: 1 },
      {},
      [
        [160, 90, [128, 0, 0]],
        [159, 40, RED],
        [160, 40, BLACK],
      ],
    ],
    [
      'bends it at its rim',
      { refract: 1 },
      { x: 62 },
      [
        [164, 90, BLACK],
        [158, 90, RED],
      ],
    ],
    [
      'turns clockwise',
      DYED,
      { rotation: 90 },
      [
        [160, 145, BLUE],
        [110, 90, RED],
      ],
    ],
    [
      'has round corners',
      DYED,
      { radius: 40 },
      [
        [104, 54, RED],
        [104, 90, BLUE],
      ],
    ],
    [
      'takes a shape',
      { ...DYED, shape: 'heart' },
      {},
      [
        [130, 62, BLUE],
        [160, 53, BLACK],
        [110, 120, RED],
      ],
    ],
    [
      'is open where its shape is',
      { ...DYED, shape: 'ring' },
      {},
      [
        [160, 90, BLACK],
        [160, 60, BLUE],
      ],
    ],
    [
      'is seen larger where it leans forward',
      { ...DYED, tiltX: 40 },
      {},
      [
        [101, 63, RED],
        [101, 118, BLUE],
      ],
    ],
    ['holds back a bright view behind light words', { tintAmount: 1 }, { words: 1 }, [[140, 90, [178, 178, 178]]]],
    [
      'throws a shadow',
      { shadow: 1 },
      {},
      [
        [140, 131, [202, 0, 0]],
        [140, 20, RED],
      ],
    ],
  ])('%s', async (_, look, place, seen) => {
    const input = { look: { ...CLEAR, ...look }, place, points: seen.map(([x, y]): Point => [x, y]) };
    const colors = await page.run(({ beginFrame, picture, draw, glass, frameColors }, { look, place, points }) => {
      const comp = beginFrame();
      draw(comp, { ...picture(comp, 'red', '#f00'), width: 160, x: -80 });
      const box = { x: 0, y: 0, width: 120, height: 80, radius: 0, rotation: 0, opacity: 1, words: 0 };
      glass(comp, { ...box, ...place, look });
      return frameColors(comp, ...points);
    }, input);
    expectColors(
      colors,
      seen.map(([, , color]) => color),
      12,
    );
  });

  test('is as solid as its opacity where there is nothing behind it', async () => {
    const alphas = await page.run(async ({ beginFrame, glass, transparentFrame, WIDTH }, look) => {
      const comp = beginFrame();
      comp.seeThrough = true;
      comp.begin();
      glass(comp, { x: 0, y: 0, width: 120, height: 80, radius: 0, rotation: 0, opacity: 0.5, words: 0, look });
      const pixels = await transparentFrame(comp);
      return [
        [160, 90],
        [20, 90],
      ].map(([x, y]) => pixels[4 * (y! * WIDTH + x!) + 3]);
    }, CLEAR);
    expect(alphas).toEqual([128, 0]);
  });
});

describe('solid letters', () => {
  const FACING: Text3D = { ...DEFAULT_TEXT3D, turn: 0, tilt: 0, motion: 'none', shadow: 0, material: 'clay' };

  /** A square of 40 pixels in the middle of a grey frame. */
  function look(changes: Partial<Text3D>, place: Partial<Kit.Text3DDraw>, points: Point[]) {
    const input = { look: { ...FACING, color: '#0000ff', ...changes }, place, points };
    return page.run(({ beginFrame, picture, draw, text3d, frameColors }, { look, place, points }) => {
      const comp = beginFrame();
      draw(comp, picture(comp, 'grey', '#808080'));
      const [w, h] = [80, 60];
      const field = Float32Array.from({ length: w * h }, (_, i) => {
        const [x, y] = [Math.abs((i % w) + 0.5 - w / 2), Math.abs(Math.floor(i / w) + 0.5 - h / 2)];
        return Math.max(x, y) - 20;
      });
      comp.uploadField('field', w, h, field);
      const text = { key: 'field', width: w, height: h, fieldScale: 1, fontSize: 40, x: 0, y: 0, scale: 1 };
      text3d(comp, { ...text, rotation: 0, opacity: 1, time: 0, ...place, look });
      return frameColors(comp, ...points);
    }, input);
  }
  const GREY = [128, 128, 128];
  const MIDDLE: Point = [160, 90];
  const CORNER: Point = [143, 73];
  const BESIDE: Point = [130, 90];

  test('cover what is behind them, and no more', async () => {
    const [middle, corner, beside] = await look({}, {}, [MIDDLE, CORNER, BESIDE]);
    expect(middle![2]).toBeGreaterThan(middle![0] + 100);
    expect(corner![2]).toBeGreaterThan(corner![0] + 100);
    expect(beside).toEqual(GREY);
    for (const place of [{ opacity: 0 }, { key: 'none' }]) expect(await look({}, place, [MIDDLE])).toEqual([GREY]);
  });

  test('turn in space, and show their side then', async () => {
    // By 60°, the square becomes half as wide.
    const beside: Point[] = [MIDDLE, [146, 90]];
    const [middle, left] = await look({ turn: 60, depth: 0 }, {}, beside);
    expect(middle).not.toEqual(GREY);
    expect(left).toEqual(GREY);
    expect((await look({ turn: 60, depth: 1 }, {}, beside))[1]).not.toEqual(GREY);
  });

  test('throw a shadow, or a halo when they are neon', async () => {
    const around: Point[] = [[160, 112], BESIDE];
    const [below] = await look({ shadow: 1, lightAngle: 90 }, {}, around);
    expect(below![0]).toBeLessThan(120);
    const [, beside] = await look({ material: 'neon' }, {}, around);
    expect(beside![2]).toBeGreaterThan(130);
    expect(beside![0]).toBe(128);
  });

  test('of a hologram change their colours with time', async () => {
    const at = (time: number) => look({ material: 'holo' }, { time }, [MIDDLE]);
    expect(await at(0)).not.toEqual(await at(2));
  });
});

test('a face is changed where its parts are, and nowhere else', async () => {
  const face: FaceRegions = {
    face: [0.5, 0.5, 0.3, 0.45],
    eyeL: [0.35, 0.3, 0.05, 0.05],
    eyeR: [0.65, 0.3, 0.05, 0.05],
    lips: [0.5, 0.7, 0.12, 0.1],
    inner: [0.5, 0.7, 0.06, 0.03],
    nose: [0.5, 0.5, 0.05, 0.08],
    jaw: [0.2, 0.8, 0.8, 0.8],
    chin: [0.5, 0.95],
  };
  /** The skin is beige; the eyes are dark discs, the lips red round yellowish teeth, and the nose is brown. */
  const seen = (changes: Partial<Retouch>, points: Point[], regions: Partial<FaceRegions> = {}) =>
    page.run(
      ({ beginFrame, picture, retouch, draw, frameColors }, { look, face, points }) => {
        const comp = beginFrame();
        const layer = picture(comp, 'face', (context) => {
          const oval = (color: string, ...[x, y, w, h]: [number, number, number, number]) => {
            context.fillStyle = color;
            context.beginPath();
            context.ellipse(x * 320, y * 180, w * 320, h * 180, 0, 0, 7);
            context.fill();
          };
          context.fillStyle = '#e0c0a0';
          context.fillRect(0, 0, 300, 180);
          oval('#303030', ...face.eyeL);
          oval('#604020', ...face.nose);
          oval('#b05058', 0.5, 0.7, 0.12, 0.1);
          oval('#d8d0a0', 0.5, 0.7, 0.06, 0.03);
        });
        const copy = retouch(comp, 'face', face, look);
        if (copy) comp.lend('copy', copy);
        draw(comp, { ...layer, key: 'copy' });
        return frameColors(comp, ...points);
      },
      { look: { ...newRetouch(''), ...changes }, face: { ...face, ...regions }, points },
    );

  const SKIN = [224, 192, 160];
  const EYE = [48, 48, 48];
  const besideEye: Point = [112 + 18, 54];
  const lip: Point = [160, 126 + 11];
  const teeth: Point = [160, 126];
  const far: Point = [20, 20];
  const nothing: Point = [310, 90];
  const plain = await seen({}, [besideEye, lip, teeth, far, nothing]);
  expectColors(plain, [SKIN, [176, 80, 88], [216, 208, 160], SKIN, BLACK], 1);

  expectColors(await seen({ eyes: 1 }, [besideEye, [112, 54], far]), [EYE, EYE, SKIN], 3);
  const [brighter] = await seen({ eyeLight: 1 }, [[112, 54]]);
  expect(brighter![0]).toBeGreaterThan(50);
  const [white, lipBeside] = await seen({ teeth: 1 }, [teeth, lip]);
  expect(white![0] - white![2]).toBeLessThan(15);
  expectColors([lipBeside!], [plain[1]!], 1);

  const coloured = await seen({ lips: 1, lipColor: '#0000ff' }, [lip, teeth, far]);
  expect(coloured[0]![2]).toBeGreaterThan(130);
  expectColors(coloured.slice(1), [plain[2]!, SKIN], 1);

  const noseEdge: Point = [160, 90 + 13];
  expectColors(await seen({ nose: 1 }, [noseEdge, [160, 90]]), [SKIN, [96, 64, 32]], 3);
});
