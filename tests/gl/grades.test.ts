import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import {
  BASIC,
  BLEND_MODES,
  type ColorLayer,
  type CurvePoint,
  defaultGrade,
  defaultMask,
  type Grade,
  HSL_BANDS,
  newColorLayer,
} from '#shared/color/grade.ts';
import { BLACK, BLUE, colorNode, expectColors, gainWheels, LEFT_HALF, offsetWheels, RED } from './colors.ts';
import type * as Kit from './kit.ts';
import { openPage, type TestPage } from './page.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/kit.ts');
});
afterAll(() => page.close());

describe('grades', () => {
  test('change colours by the amounts that their sliders stand for', async () => {
    const gain = { ...defaultGrade().wheels, gain: { x: 1, y: 0, m: 0 } };
    const master: CurvePoint[] = [
      [0, 0],
      [0.5, 0.25],
      [1, 1],
    ];
    const cases: [change: Partial<Grade>, grey: number, result: number[]][] = [
      [{ exposure: 0.5 }, 128, [175, 175, 175]],
      [{ exposure: 1 }, 64, [120, 120, 120]],
      [{ temp: 1 }, 128, [139, 126, 111]],
      [{ tint: 1 }, 128, [137, 124, 137]],
      [{ contrast: 1 }, 191, [255, 255, 255]],
      [{ shadows: 1 }, 64, [94, 94, 94]],
      [{ brilliance: 1 }, 128, [169, 169, 169]],
      [{ fade: 1 }, 0, [43, 43, 43]],
      [{ wheels: gain }, 128, [179, 102, 102]],
      [{ curves: { ...defaultGrade().curves, master } }, 128, [64, 64, 64]],
    ];
    const results = await page.run(
      ({ beginFrame, picture, draw, frameColors }, inputs) =>
        inputs.map(({ grade, grey }) => {
          const comp = beginFrame();
          draw(comp, { ...picture(comp, 'a', `rgb(${grey}, ${grey}, ${grey})`), grade });
          return frameColors(comp, [160, 90])[0]!;
        }),
      cases.map(([change, grey]) => ({ grade: { ...defaultGrade(), ...change }, grey })),
    );
    expectColors(
      results,
      cases.map(([, , result]) => result),
    );
  });

  test('change a coloured picture with every slider', async () => {
    const [plain, ...changed] = await page.run(
      ({ beginFrame, picture, draw, frameColors }, grades) => {
        const stripes = (c: CanvasRenderingContext2D) => {
          for (const [i, colour] of ['#402010', '#b06030', '#c0d0f0', '#30a060'].entries()) {
            c.fillStyle = colour;
            c.fillRect(80 * i, 0, 80, 180);
          }
        };
        return grades!.map((grade) => {
          const comp = beginFrame();
          draw(comp, { ...picture(comp, 'a', stripes), grade });
          return frameColors(comp, [40, 90], [79, 90], [160, 90], [319, 0]).join();
        });
      },
      [{}, ...BASIC.map((slider) => ({ [slider]: 1 }))].map((change) => ({ ...defaultGrade(), ...change })),
    );
    expect(BASIC.filter((_, i) => changed[i] === plain)).toEqual([]);
  });

  test('work on their own hues only', async () => {
    const hsl = defaultGrade().hsl.map((band, i) => (HSL_BANDS[i]!.key === 'red' ? { ...band, h: 1, s: 0 } : band));
    const colors = await page.run(
      ({ beginFrame, picture, draw, frameColors }, grade) => {
        const comp = beginFrame();
        draw(comp, { ...picture(comp, 'red', '#f00'), width: 160, x: -80, grade });
        draw(comp, { ...picture(comp, 'blue', '#00f'), width: 160, x: 80, grade });
        return frameColors(comp, [80, 90], [240, 90]);
      },
      { ...defaultGrade(), hsl },
    );
    // A full turn of the slider is 30 degrees.
    expectColors(colors, [[255, 128, 0], BLUE]);
  });

  test('smooth and sharpen what is alike, keep its edges, and darken the corners', async () => {
    const colors = await page.run(
      ({ beginFrame, picture, draw, frameColors }, grades) => {
        // Stripes of two near greys on the left, white on the right.
        const stripes = (c: CanvasRenderingContext2D) => {
          for (let x = 0; x < 320; x += 2) {
            c.fillStyle = x >= 160 ? '#fff' : x % 4 ? '#505050' : '#585858';
            c.fillRect(x, 0, 2, 180);
          }
        };
        return grades!.map((grade) => {
          const comp = beginFrame();
          draw(comp, { ...picture(comp, 'a', stripes), grade });
          return frameColors(comp, [80, 90], [82, 90], [160, 90], [319, 0]).map(([red]) => red);
        });
      },
      [{ soften: 1 }, { sharpen: 1 }, { vignette: 1 }].map((change) => ({ ...defaultGrade(), ...change })),
    );
    const [soft, sharp, dark] = colors as [number[], number[], number[]];
    expect(Math.abs(soft[0]! - soft[1]!)).toBeLessThan(6);
    expect(soft[2]).toBeGreaterThan(250);
    expect(sharp[0]! - sharp[1]!).toBeGreaterThan(10);
    expectColors([dark], [[88, 80, 255, 39]]);
  });

  test('keep to the colours and the subject that a node selects', async () => {
    const black = { ...defaultGrade(), wheels: gainWheels(0) };
    const { key } = defaultMask();
    const masks: ColorLayer['mask'][] = [
      { ...defaultMask(), key: { ...key, on: true, hue: 0.98 } },
      { ...defaultMask(), matte: { kind: 'subject', shrink: 0, feather: 0 } },
    ];
    const colors = await page.run(
      ({ beginFrame, picture, draw, frameColors }, grades) =>
        grades!.map((grade) => {
          const comp = beginFrame();
          const half = (left: string, right: string) => (c: CanvasRenderingContext2D) => {
            for (const [i, color] of [left, right].entries()) {
              c.fillStyle = color;
              c.fillRect(i * 160, 0, 160, 180);
            }
          };
          picture(comp, 'matte', half('#000', '#fff'));
          draw(comp, { ...picture(comp, 'a', half('#f00', '#00f')), grade, mattes: { subject: 'matte' } });
          return frameColors(comp, [80, 90], [240, 90]);
        }),
      masks.map((mask) => ({ ...defaultGrade(), layers: [{ ...newColorLayer('a', 'a'), mask, grade: black }] })),
    );
    expect(colors).toEqual([
      [BLACK, BLUE],
      [RED, BLACK],
    ]);
  });

  test('blend the layers of a group', async () => {
    // 0.4 over 0.6.
    const results = { normal: 0.4, add: 1, multiply: 0.24, screen: 0.76, overlay: 0.52, soft: 0.552 };
    const grades = BLEND_MODES.map((blend) => ({
      ...defaultGrade(),
      layers: [colorNode('a', offsetWheels(0.1), { group: 'g' }), colorNode('b', gainWheels(2), { group: 'g' })],
      groups: { g: { kind: 'layer' as const, blend } },
    }));
    const colors = await page.run(
      ({ beginFrame, picture, draw, frameColors }, inputs) =>
        inputs!.map((grade) => {
          const comp = beginFrame();
          draw(comp, { ...picture(comp, 'a', 'rgb(76.5 76.5 76.5)'), grade });
          return frameColors(comp, [160, 90])[0]!;
        }),
      grades,
    );
    expectColors(
      colors,
      BLEND_MODES.map((blend) => Array(3).fill(255 * results[blend])),
    );
  });

  /** What a grey of 0.3 becomes in the left half of the picture, and in the right one. */
  const CHAINS: [name: string, grade: Partial<Grade>, left: number, right: number][] = [
    [
      'one after another',
      { wheels: offsetWheels(0.1), layers: [colorNode('a', gainWheels(2)), colorNode('b', offsetWheels(0.1))] },
      0.9,
      0.9,
    ],
    ['at half strength', { baseAmount: 0.5, wheels: gainWheels(2) }, 0.45, 0.45],
    [
      'inside a shape',
      { layers: [colorNode('a', offsetWheels(0.1), { mask: LEFT_HALF }), colorNode('b', gainWheels(2))] },
      0.8,
      0.6,
    ],
    ['outside it', { layers: [colorNode('a', offsetWheels(0.1), { mask: { ...LEFT_HALF, invert: true } })] }, 0.3, 0.4],
    [
      'in a parallel group, each on the input',
      {
        wheels: offsetWheels(0.1),
        layers: [colorNode('a', offsetWheels(0.1), { group: 'g' }), colorNode('b', gainWheels(2), { group: 'g' })],
        groups: { g: { kind: 'parallel' } },
      },
      0.9,
      0.9,
    ],
    [
      'in layers, the first on top',
      {
        layers: [
          colorNode('a', offsetWheels(0.1), { group: 'g', mask: LEFT_HALF }),
          colorNode('b', gainWheels(2), { group: 'g' }),
          colorNode('c', offsetWheels(0.1)),
        ],
        groups: { g: { kind: 'layer', blend: 'multiply' } },
      },
      0.4 * 0.6 + 0.1,
      0.7,
    ],
    [
      'inside the selection of another node',
      {
        layers: [
          colorNode('a', offsetWheels(0.1), { mask: LEFT_HALF, amount: 0 }),
          colorNode('b', offsetWheels(0.1), { mask: { ...defaultMask(), from: { node: 'a' } } }),
          colorNode('c', offsetWheels(0.2), { mask: { ...defaultMask(), from: { node: 'a', invert: true } } }),
        ],
      },
      0.4,
      0.5,
    ],
  ];
  test.each(CHAINS)('join their nodes: %s', async (_name, change, onLeft, onRight) => {
    const colors = await page.run(
      ({ beginFrame, picture, draw, adjust, frameColors }, grade) => {
        const comp = beginFrame();
        const layer = picture(comp, 'a', 'rgb(76.5 76.5 76.5)');
        draw(comp, { ...layer, grade });
        const inLayer = frameColors(comp, [80, 90], [240, 90]);
        comp.begin();
        draw(comp, layer);
        adjust(comp, grade);
        return [...inLayer, ...frameColors(comp, [80, 90], [240, 90])];
      },
      { ...defaultGrade(), ...change },
    );
    const grey = (value: number) => [value, value, value].map((channel) => channel * 255);
    expectColors(colors, [grey(onLeft), grey(onRight), grey(onLeft), grey(onRight)], 3);
  });
});

describe('LUTs', () => {
  test('baked from a grade look like the grade, wherever they stand in another', async () => {
    const look: Grade = { ...defaultGrade(), contrast: 0.3, temp: 0.5, saturation: 0.4, fade: 0.2, baseAmount: 0.6 };
    const colors = await page.run(
      ({ beginFrame, picture, draw, bakeLut, frameColors }, { look, plain }) => {
        const comp = beginFrame();
        const paint = (c: CanvasRenderingContext2D) => {
          for (const [i, color] of ['#b04030', '#508040', '#3050a0', '#c0c0c0'].entries()) {
            c.fillStyle = color;
            c.fillRect(i * 80, 0, 80, 180);
          }
        };
        // What depends on a pixel's place isn't baked.
        const lut = bakeLut(comp, { ...look, vignette: 1, grain: 1, sharpen: 1, enabled: false });
        const ref = { id: 'look', name: '', intensity: 1, first: false };
        comp.lutProvider = (id) => (id === 'look' ? lut : null);
        const layer = picture(comp, 'a', paint);
        const seen = (grade: Grade) => {
          comp.begin();
          draw(comp, { ...layer, grade });
          return frameColors(comp, [40, 90], [120, 90], [200, 90], [280, 90]);
        };
        return {
          graded: seen(look),
          throughLut: seen({ ...plain, lut: ref }),
          half: seen({ ...plain, lut: { ...ref, intensity: 0.5 } }),
          notLoaded: seen({ ...plain, lut: { ...ref, id: 'other' } }),
          identity: [...bakeLut(comp, plain, 3).data.slice(0, 12)],
        };
      },
      { look, plain: defaultGrade() },
    );
    const own = [
      [176, 64, 48],
      [80, 128, 64],
      [48, 80, 160],
      [192, 192, 192],
    ];
    expectColors(colors.throughLut, colors.graded, 3);
    expectColors(colors.notLoaded, own);
    const between = own.map((color, i) => color.map((value, c) => (value + colors.graded[i]![c]!) / 2));
    expectColors(colors.half, between, 3);
    expect(colors.identity).toEqual([0, 0, 0, 0.5, 0, 0, 1, 0, 0, 0, 0.5, 0]);
  });
});
