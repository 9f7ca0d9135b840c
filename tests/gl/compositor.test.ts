/*
 * Runs the compositor in a browser page and checks the pixels it gives back. The functions handed
 * to `page.run` work inside that page, so they take what they need from the kit or as input, and
 * return plain data to be compared here. The usual path is to store a picture under a key, draw
 * layers that name this key, and read the frame back; a new `begin` clears the frame but keeps the
 * pictures. Layers are placed from the middle of a frame of 320 × 180, while spots are counted
 * from its top left corner.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { CurvePoint, Grade } from '#shared/color/grade.ts';
import { defaultGrade, defaultMask } from '#shared/color/grade.ts';
import {
  BLACK,
  BLUE,
  colorNode,
  expectColors,
  GREEN,
  gainWheels,
  LEFT_HALF,
  offsetWheels,
  RED,
  WHITE,
} from './colors.ts';
import type * as Kit from './kit.ts';
import { openPage, type TestPage } from './page.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/kit.ts');
});
afterAll(() => page.close());

describe('layers', () => {
  test('stand where they are placed, turned clockwise and mirrored about their own centre', async () => {
    const colors = await page.run(({ beginFrame, picture, draw, frameColors }) => {
      const comp = beginFrame();
      const quarters = (c: CanvasRenderingContext2D) => {
        for (const [i, color] of ['#f00', '#0f0', '#00f', '#fff'].entries()) {
          c.fillStyle = color;
          c.fillRect((i % 2) * 10, Math.floor(i / 2) * 10, 10, 10);
        }
      };
      // At scale 2 the layer covers 40 × 40 pixels. Placed at −100, −50 from the middle, its
      // centre is at 60, 40, so it ends at 80 and 60; the last two spots lie just beyond and must
      // be black.
      const layer = { ...picture(comp, 'a', quarters, 20, 20), width: 20, height: 20, scale: 2 };
      draw(comp, { ...layer, x: -100, y: -50 });
      draw(comp, { ...layer, x: 0, y: -50, rotation: 90 });
      draw(comp, { ...layer, x: 100, y: -50, flipX: true, rotation: 90 });
      const corners = (x: number, y: number): [number, number][] => [
        [x - 10, y - 10],
        [x + 10, y - 10],
        [x - 10, y + 10],
        [x + 10, y + 10],
      ];
      return frameColors(comp, ...corners(60, 40), ...corners(160, 40), ...corners(260, 40), [60, 61], [81, 40]);
    });
    const placed = [RED, GREEN, BLUE, WHITE];
    const turned = [BLUE, RED, WHITE, GREEN];
    // The mirroring comes before the turn: mirrored, the rows are green, red and white, blue, and
    // a quarter turn clockwise brings white to the top left. The other way round it would be red.
    const mirrored = [WHITE, GREEN, BLUE, RED];
    expect(colors).toEqual([...placed, ...turned, ...mirrored, BLACK, BLACK]);
  });

  test('cover what is below by their alpha and opacity', async () => {
    const colors = await page.run(({ beginFrame, picture, draw, frameColors }) => {
      const comp = beginFrame();
      const half = (side: number) => ({ width: 160, x: side * 80 });
      draw(comp, picture(comp, 'red', '#f00'));
      // Half transparent white over red leaves half of the red and adds 128 to each channel. At
      // half opacity on the right the cover is only 0.5 × 0.5, so green and blue get 64.
      const glass = picture(comp, 'glass', 'rgba(255, 255, 255, 0.5)');
      draw(comp, { ...glass, ...half(-1) });
      draw(comp, { ...glass, ...half(1), opacity: 0.5 });
      draw(comp, { ...picture(comp, 'blue', '#00f'), opacity: 0 });
      return frameColors(comp, [80, 90], [240, 90]);
    });
    expectColors(colors, [
      [255, 128, 128],
      [255, 64, 64],
    ]);
  });

  test('are cut out by a subject matte, whose edge loses the old background', async () => {
    const colors = await page.run(({ beginFrame, picture, draw, frameColors }) => {
      const comp = beginFrame();
      // A white subject before blue: the pixels in the middle are half of each, and so is the matte.
      const thirds = (left: string, middle: string, right: string) => (c: CanvasRenderingContext2D) => {
        for (const [i, color] of [left, middle, right].entries()) {
          c.fillStyle = color;
          c.fillRect(i * 100, 0, 120, 180);
        }
      };
      picture(comp, 'matte', thirds('#fff', '#808080', '#000'));
      const layer = picture(comp, 'person', thirds('#fff', '#8080ff', '#00f'));
      const cut = { kind: 'subject' as const, shrink: 0, feather: 0 };
      const mattes = { subject: 'matte' };
      const spots: [number, number][] = [
        [50, 90],
        [150, 90],
        [250, 90],
      ];
      // Every look starts a new frame, so that the four do not pile up; the pictures stay loaded.
      const look = (more: object) => {
        comp.begin();
        draw(comp, { ...layer, ...more });
        return frameColors(comp, ...spots);
      };
      // In the middle, `cut` takes the blue half out of #8080ff and leaves white at half cover,
      // 128 in each channel. `plain` only multiplies by the matte: 128 × 0.5 is 64 and 255 × 0.5
      // is 128. The edge is cleaned unless `cleanEdge` is false, and a matte that is not loaded
      // leaves the layer whole.
      return {
        cut: look({ cut, mattes, cutSpill: [0, 0, 1] }),
        plain: look({ cut: { ...cut, cleanEdge: false }, mattes }),
        background: look({ cut: { ...cut, invert: true, cleanEdge: false }, mattes }),
        notLoaded: look({ cut, mattes: {} }),
      };
    });
    expectColors(colors.cut, [WHITE, [128, 128, 128], BLACK], 3);
    expectColors(colors.plain, [WHITE, [64, 64, 128], BLACK], 3);
    expectColors(colors.background, [BLACK, [64, 64, 127], BLUE], 3);
    expectColors(colors.notLoaded, [WHITE, [128, 128, 255], BLUE]);
  });

  test('lose their green screen, and the green it throws, whatever their grade', async () => {
    const colors = await page.run(
      ({ beginFrame, picture, draw, frameColors, chromaParams }, grade) => {
        const comp = beginFrame();
        const layer = picture(comp, 'screen', (c) => {
          // The second is the first at four fifths of its brightness, and goes as well. The last
          // is a grey with a green cast: it stays, but its 160, 176, 160 become an even 171.
          for (const [i, color] of ['#22b14c', '#1b8e3c', '#c06060', '#a0b0a0'].entries()) {
            c.fillStyle = color;
            c.fillRect(i * 80, 0, 80, 180);
          }
        });
        const chroma = chromaParams({ color: '#22b14c', strength: 0.2, soft: 0.1, spill: 1 });
        const spots: [number, number][] = [
          [40, 90],
          [120, 90],
          [200, 90],
          [280, 90],
        ];
        const look = (more: object) => {
          comp.begin();
          draw(comp, { ...layer, chroma, ...more });
          return frameColors(comp, ...spots);
        };
        // The key must look at the colours before the grade: at saturation −1 no green would be
        // left to find. `chromaView` shows the matte itself, black for what goes and white for
        // what stays.
        return {
          keyed: look({}),
          grey: look({ grade }),
          view: look({ chromaView: true }),
        };
      },
      { ...defaultGrade(), saturation: -1 },
    );
    expect(colors.keyed.slice(0, 2)).toEqual([BLACK, BLACK]);
    expect(colors.grey.slice(0, 2)).toEqual([BLACK, BLACK]);
    expectColors(colors.keyed.slice(2), [
      [192, 96, 96],
      [171, 171, 171],
    ]);
    expect(colors.view).toEqual([BLACK, BLACK, WHITE, WHITE]);
  });

  test('are limited by a clip mask, flash in the shape of their subject, and come in squares', async () => {
    const colors = await page.run(({ beginFrame, picture, draw, frameColors }) => {
      const comp = beginFrame();
      const layer = picture(comp, 'a', '#f00');
      const disc = picture(comp, 'disc', (c) => {
        // An end angle of 7 is more than a full turn, about 6.28, so the disc is whole.
        c.arc(160, 90, 40, 0, 7);
        c.fill();
      });
      const look = (...layers: Kit.LayerDraw[]) => {
        comp.begin();
        for (const each of layers) draw(comp, each);
        // The centre of the disc, a point 3 pixels beyond its edge of radius 40, and a place near
        // the corner. Only the outline reaches the second one, and it leaves the inside empty.
        return frameColors(comp, [160, 90], [160, 47], [20, 20]);
      };
      const reveal = { mode: 0 as const, cell: 0.1, dir: 2, soft: 0, seed: 0.5 };
      // A mask that was never loaded limits nothing, so the layer is seen whole. In a reveal `p`
      // runs from 0, nothing, to 1, everything; in mode 1 an eighth of the way already gives half
      // the strength at all three spots.
      return {
        masked: look({ ...layer, mask: 'disc' }),
        maskMissing: look({ ...layer, mask: 'nowhere' }),
        filled: look({ ...disc, flash: { rgb: [0, 1, 0], line: 0 } }),
        outlined: look({ ...disc, flash: { rgb: [0, 1, 0], line: 0.03 } }),
        before: look({ ...layer, reveal: { ...reveal, p: 0 } }),
        // From the left, with some chance: the first squares are there, those in the middle not yet.
        started: look({ ...layer, reveal: { ...reveal, p: 0.34 } }),
        after: look({ ...layer, reveal: { ...reveal, p: 1 } }),
        sharpening: look({ ...layer, reveal: { ...reveal, mode: 1, p: 0.125 } }),
      };
    });
    expect(colors.masked).toEqual([RED, BLACK, BLACK]);
    expect(colors.maskMissing).toEqual([RED, RED, RED]);
    expect(colors.filled).toEqual([GREEN, BLACK, BLACK]);
    expect(colors.outlined).toEqual([BLACK, GREEN, BLACK]);
    expect(colors.before).toEqual([BLACK, BLACK, BLACK]);
    expect(colors.started).toEqual([BLACK, BLACK, RED]);
    expect(colors.after).toEqual([RED, RED, RED]);
    expectColors(colors.sharpening, [
      [128, 0, 0],
      [128, 0, 0],
      [128, 0, 0],
    ]);
  });
});

describe('the frame', () => {
  test('is moved, mirrored at its edges, turned, blurred, flashed and dipped by transitions', async () => {
    const colors = await page.run(({ beginFrame, picture, draw, frameFx, frameColors }) => {
      // Together with `sharp` these are the values that change nothing, so each look below shows
      // one effect alone.
      const still = { offsetX: 0, offsetY: 0, zoom: 1, rotation: 0, stretchX: 1, stretchY: 1, flash: 0, dark: 0 };
      const sharp = { blurX: 0, blurY: 0, radial: 0, soft: 0, split: 0 };
      // The left quarter is red, the rest blue.
      const seen = (change: object) => {
        const comp = beginFrame();
        draw(comp, picture(comp, 'blue', '#00f'));
        draw(comp, { ...picture(comp, 'red', '#f00'), width: 80, x: -120 });
        frameFx(comp, { ...still, ...sharp, ...change });
        return frameColors(comp, [30, 90], [110, 90], [200, 90], [160, 177]);
      };
      // What would come from outside is mirrored back in. Moved by 80 pixels, spot 30 shows −50,
      // which is red 50. At half size spot 30 shows −100, which is blue 100, and spot 110 shows
      // red 60. Turned, the left side comes to the bottom, where the fourth spot lies.
      return {
        still: seen({}),
        moved: seen({ offsetX: 0.25 }),
        small: seen({ zoom: 0.5 }),
        turned: seen({ rotation: 90 }),
        blurred: seen({ blurX: 0.5 }),
        flash: seen({ flash: 1 }),
        dark: seen({ dark: 0.5 }),
      };
    });
    expect(colors.still).toEqual([RED, BLUE, BLUE, BLUE]);
    expect(colors.moved).toEqual([RED, RED, BLUE, BLUE]);
    expect(colors.small).toEqual([BLUE, RED, BLUE, BLUE]);
    expect(colors.turned).toEqual([BLUE, BLUE, BLUE, RED]);
    expect(colors.flash).toEqual([WHITE, WHITE, WHITE, WHITE]);
    expectColors(colors.dark, [[128, 0, 0], ...Array(3).fill([0, 0, 128])]);
    // Half the frame wide: at 110 pixels it takes in 50 of the 80 red ones.
    expectColors(colors.blurred.slice(1), [[80, 0, 175], BLUE, [0, 0, 255]], 17);
  });

  test('takes in nested sequences, which start empty and keep their transparency', async () => {
    const colors = await page.run(({ beginFrame, picture, draw, frameColors }) => {
      const comp = beginFrame();
      const red = picture(comp, 'red', '#f00');
      const green = picture(comp, 'green', '#0f0');
      const small = { ...green, width: 20, height: 20 };
      draw(comp, red);
      for (const x of [-80, 80]) {
        // 100 × 100 project pixels; the second holds nothing of the first.
        comp.beginGroup(100, 100);
        // At −20 in the first group and at 20 in the second. Were the first one's square still
        // there, spot 220 would be green instead of red.
        draw(comp, { ...small, x: x / 4 });
        comp.beginGroup(50, 50);
        draw(comp, { ...small, width: 50, height: 50 });
        // An ended group becomes a picture under its key, and drawing goes on in the one around
        // it. So `inner` can be drawn at once, inside the outer group.
        comp.endGroup('inner');
        draw(comp, { ...small, key: 'inner', y: 30 });
        comp.endGroup('nest');
        draw(comp, { ...small, key: 'nest', width: 100, height: 100, x });
      }
      // An end without a beginning must do no harm: the frame is still read back whole.
      comp.endGroup('nobody began it');
      return frameColors(comp, [60, 90], [100, 90], [80, 120], [220, 90], [260, 90], [240, 120]);
    });
    expect(colors).toEqual([GREEN, RED, GREEN, RED, GREEN, GREEN]);
  });

  test('is black again after one that broke off inside a nested sequence', async () => {
    const colors = await page.run(({ beginFrame, picture, draw, frameColors }) => {
      const comp = beginFrame();
      comp.beginGroup(10, 10);
      draw(comp, picture(comp, 'red', '#f00'));
      // A new frame leaves the open group behind. If it did not, the blue would land in the group
      // and not in the frame.
      comp.begin();
      draw(comp, { ...picture(comp, 'blue', '#00f'), width: 160, x: 80 });
      return frameColors(comp, [80, 90], [240, 90]);
    });
    expect(colors).toEqual([BLACK, BLUE]);
  });

  test('is compared with the one that was held, right of a line', async () => {
    const colors = await page.run(({ beginFrame, picture, draw, hold, splitWithHeld, readSmall, frameColors }) => {
      const comp = beginFrame();
      draw(comp, picture(comp, 'red', '#f00'));
      hold(comp);
      comp.begin();
      draw(comp, picture(comp, 'blue', '#00f'));
      splitWithHeld(comp, 0.25);
      const split = frameColors(comp, [78, 90], [82, 90]);
      // After a change of size the held frame must not come back. The line at 0 would show it
      // everywhere, as red, so black proves that it is gone.
      comp.setSize(100, 100, 100, 100);
      comp.begin();
      splitWithHeld(comp, 0);
      return [...split, [...readSmall(comp, 1, 1).slice(0, 3)]];
    });
    expect(colors).toEqual([BLUE, RED, BLACK]);
  });
});

describe('pictures', () => {
  test('stand upright whatever they come from, and shrink to what the GPU can hold', async () => {
    const colors = await page.run(async ({ beginFrame, picture, draw, frameColors }) => {
      const comp = beginFrame();
      const canvas = document.createElement('canvas');
      canvas.width = 4;
      // Taller than a texture can be, so it has to be shrunk on the way. Only the upper half is
      // painted, so a picture that comes in upside down is noticed.
      canvas.height = comp.gpu.maxSize + 100;
      const context = canvas.getContext('2d')!;
      context.fillStyle = '#f00';
      context.fillRect(0, 0, 4, canvas.height / 2);
      const layer = { ...picture(comp, 'none', '#000', 1, 1), width: 80 };
      comp.upload('huge', canvas, 4, canvas.height);
      const bitmap = await createImageBitmap(canvas, 0, canvas.height / 2 - 10, 4, 20);
      // It takes the place of a smaller one that had smaller copies.
      comp.upload('bitmap', await createImageBitmap(canvas, 0, 0, 4, 4), 4, 4, true);
      // The earlier picture is all red: if one of its smaller copies were still used, the lower
      // spot would be red too.
      comp.upload('bitmap', bitmap, 4, 20);
      const frame = new VideoFrame(bitmap, { timestamp: 0 });
      comp.upload('frame', frame, 4, 20);
      frame.close();
      // One column of two values: the first is the top row, and 1 shows as full red.
      comp.uploadField('field', 1, 2, new Float32Array([1, 0]));
      comp.begin();
      for (const [i, key] of ['huge', 'bitmap', 'frame', 'field'].entries()) {
        draw(comp, { ...layer, key, x: i * 80 - 120 });
      }
      return frameColors(
        comp,
        [40, 20],
        [120, 20],
        [200, 20],
        [280, 20],
        [40, 160],
        [120, 160],
        [200, 160],
        [280, 160],
      );
    });
    expect(colors).toEqual([RED, RED, RED, RED, BLACK, BLACK, BLACK, BLACK]);
  });

  test('come whole from a canvas that is uploaded in strips', async () => {
    const colors = await page.run(({ beginFrame, picture, draw, frameColors }) => {
      const comp = beginFrame();
      const paint = (context: CanvasRenderingContext2D) => {
        context.fillStyle = '#f00';
        context.fillRect(0, 0, 1000, 100);
        context.fillStyle = '#00f';
        context.fillRect(0, 300, 1000, 100);
      };
      draw(comp, picture(comp, 'strips', paint, 1000, 400));
      // The paint ends at a quarter and begins again at three quarters of the height, 45 and 135
      // of 180. The spots lie 5 pixels on either side of these and near both ends, so a strip that
      // is missing or out of place shows.
      return frameColors(comp, [160, 5], [160, 40], [160, 50], [160, 130], [160, 140], [160, 175]);
    });
    expect(colors).toEqual([RED, RED, BLACK, BLACK, BLUE, BLUE]);
  });

  test('copied from a video look as those that the browser uploads, whichever way they are turned', async () => {
    const looks = await page.run(async ({ beginFrame, picture, draw, copyFrame, readSmall }) => {
      const comp = beginFrame();
      const layer = picture(comp, 'frame', '#000');
      const seen = () => {
        comp.begin();
        draw(comp, layer);
        return [...readSmall(comp, 16, 16)];
      };
      // The 128 brightness samples rise from 40 to 167, so no two rows or columns are alike; the
      // 64 colour samples of 128 keep it grey.
      const greys = Uint8Array.from({ length: 16 * 8 * 1.5 }, (_, i) => (i < 16 * 8 ? 40 + i : 128));
      const size = { codedWidth: 16, codedHeight: 8 };
      const looks = [];
      for (const rotation of [0, 90, 180, 270]) {
        const init = { format: 'I420', ...size, timestamp: rotation, rotation } as const;
        const frame = new VideoFrame(greys, init);
        const copy = await copyFrame(frame, null);
        comp.upload('frame', frame, frame.displayWidth, frame.displayHeight);
        frame.close();
        const uploaded = seen();
        comp.uploadPixels('frame', copy!.width, copy!.height, copy!.pixels);
        looks.push({ uploaded, copied: seen() });
      }
      return looks;
    });
    for (const { uploaded, copied } of looks) {
      const apart = copied.map((value, i) => Math.abs(value - uploaded[i]!));
      expect(Math.max(...apart)).toBeLessThan(3);
    }
    // Both ways could agree by ignoring the rotation; four different pictures show that they do
    // not.
    expect(new Set(looks.map(({ copied }) => copied.join())).size).toBe(4);
  });

  test('copied from a video have all its blue, whatever it was decoded to', async () => {
    const colors = await page.run(async ({ copyFrame }) => {
      const colors: Record<string, number[]> = {};
      for (const name of ['I420', 'I422', 'I444', 'I420P10', 'I422P10', 'I444P10']) {
        const isFine = name.endsWith('P10');
        // Samples in each colour plane of 4 × 4 pixels: 2 × 2, 2 × 4 or all 16. The first four
        // letters of the name are enough, as ten bits change the values and not their number.
        const shared = { I420: 4, I422: 8, I444: 16 }[name.slice(0, 4)]!;
        const values = [60, 200, 120].flatMap((value, i) =>
          Array(i === 0 ? 16 : shared).fill(isFine ? 4 * value : value),
        );
        // Worked out for blue: (60 − 16) / 219 = 0.201 is the brightness, (200 − 128) / 224 =
        // 0.321 the blue difference, and 0.201 + 1.8556 × 0.321 = 0.797, which is 203 of 255.
        const standard = { primaries: 'bt709', transfer: 'bt709', matrix: 'bt709', fullRange: false } as const;
        const init = { codedWidth: 4, codedHeight: 4, timestamp: 0, colorSpace: standard };
        const data = isFine ? Uint16Array.from(values) : Uint8Array.from(values);
        const frame = new VideoFrame(data, { ...init, format: name as VideoPixelFormat });
        const copy = await copyFrame(frame, null);
        frame.close();
        colors[name] = [...copy!.pixels.subarray(0, 4)];
      }
      return colors;
    });
    // By the standard's own formula.
    for (const seen of Object.values(colors)) expectColors([seen], [[37, 40, 203, 255]], 2);
    // An empty list would pass the loop above without a single check.
    expect(Object.keys(colors)).toHaveLength(6);
  });

  test('that never arrive are transparent, and those that fail keep what was there', async () => {
    const colors = await page.run(({ beginFrame, picture, draw, frameColors }) => {
      const comp = beginFrame();
      const red = picture(comp, 'red', '#f00');
      // A video without a source has no picture and a size of 0 × 0, so neither upload below has
      // anything to bring.
      const empty = document.createElement('video');
      comp.upload('new', empty, empty.videoWidth, empty.videoHeight);
      comp.upload('red', empty, empty.videoWidth, empty.videoHeight);
      draw(comp, { ...red, width: 160, x: -80 });
      draw(comp, { ...red, key: 'new' });
      draw(comp, { ...red, key: 'released' });
      // A key that was uploaded has a texture even though nothing arrived. One that was never
      // uploaded has none, and drawing it is allowed and shows nothing.
      const held = [comp.hasTexture('new'), comp.hasTexture('released')];
      return { held, seen: frameColors(comp, [80, 90], [240, 90]) };
    });
    expect(colors).toEqual({ held: [true, false], seen: [RED, BLACK] });
  });
});

describe('read-backs', () => {
  test('give the colours around a point, and the bottom row first', async () => {
    const result = await page.run(({ beginFrame, picture, draw, readPoint, readSmall, frameColors }) => {
      const comp = beginFrame();
      // 5 pixels square in the very corner: its centre is at 160 − 157.5 = 2.5. The blue one is in
      // the corner opposite.
      draw(comp, { ...picture(comp, 'red', '#f00'), width: 5, height: 5, x: -157.5, y: -87.5 });
      draw(comp, { ...picture(comp, 'blue', '#00f'), width: 5, height: 5, x: 157.5, y: 87.5 });
      draw(comp, { ...picture(comp, 'white', '#fff'), width: 40, height: 90, x: -140, y: 45 });
      frameColors(comp);
      // The white covers the lower left, so a first byte of 255 means that the bottom row comes
      // first; 16 × 4 bytes further begins the upper row, which the white does not reach.
      // `readPoint` counts from the top and gives channels from 0 to 1.
      return {
        points: [readPoint(comp, 0, 0), readPoint(comp, 1, 1), readPoint(comp, 0.5, 0.5)],
        first: readSmall(comp, 16, 2)[0],
        last: readSmall(comp, 16, 2)[16 * 4],
      };
    });
    expect(result).toEqual({ points: [[1, 0, 0], [0, 0, 1], BLACK], first: 255, last: 0 });
  });

  test('keep the transparency of frames that begin transparent, with the full colours', async () => {
    const pixels = await page.run(async ({ beginFrame, picture, draw, transparentFrame }) => {
      const comp = beginFrame();
      // It has to be set before `begin`, which decides what the frame starts from.
      comp.seeThrough = true;
      comp.begin();
      draw(comp, { ...picture(comp, 'white', '#fff'), opacity: 0.5, width: 160, x: -80 });
      comp.end();
      const all = await transparentFrame(comp);
      // The first pixel is on the left and the last on the right, whichever row comes first. White
      // at half cover stays 255 with an alpha of 128, and is not darkened to 128.
      return [[...all.slice(0, 4)], [...all.slice(-4)]];
    });
    expectColors(pixels, [
      [255, 255, 255, 128],
      [0, 0, 0, 0],
    ]);
  });
});

describe('the GPU', () => {
  test('is given nothing new to hold by a frame like the last one, and one draw for a layer without effects', async () => {
    const inGroup = { group: 'g', mask: { ...defaultMask(), from: { node: 'a' } } };
    const grade: Grade = {
      ...defaultGrade(),
      wheels: offsetWheels(0.1),
      curves: { ...defaultGrade().curves, r: [[0, 0.1] as CurvePoint, [1, 1] as CurvePoint] },
      layers: [
        colorNode('a', gainWheels(2), { mask: LEFT_HALF }),
        colorNode('b', gainWheels(2), inGroup),
        colorNode('c', gainWheels(2), inGroup),
      ],
      groups: { g: { kind: 'parallel' } },
    };
    const counts = await page.run(({ beginFrame, picture, draw, adjust }, grade) => {
      const comp = beginFrame();
      const layer = picture(comp, 'a', '#888', 100, 60);
      const { gl } = comp.gpu;
      const calls: Record<string, number> = {};
      const counted = ['drawArrays', 'createTexture', 'createFramebuffer', 'texImage2D', 'texStorage2D', 'getError'];
      for (const name of counted) {
        // The cast to `finish`, a method without parameters, only satisfies the types. The wrapper
        // is set on the object itself and hides the method of its prototype until it is deleted
        // below.
        const method = gl[name as 'finish'];
        gl[name as 'finish'] = (...parameters) => {
          calls[name] = (calls[name] ?? 0) + 1;
          return method.apply(gl, parameters);
        };
      }
      const during = (work: () => void) => {
        for (const name of counted) calls[name] = 0;
        work();
        return { ...calls };
      };
      const frame = () => {
        comp.begin();
        draw(comp, { ...layer, grade });
        comp.beginGroup(200, 100);
        draw(comp, { ...layer, grade });
        comp.endGroup('nest');
        draw(comp, { ...layer, key: 'nest', grade });
        adjust(comp, grade);
        comp.end();
      };
      frame();
      // The first frame may create what it needs; only the second, exactly the same, is counted.
      const again = during(frame);
      const plain = during(() => draw(comp, layer));
      for (const name of counted) Reflect.deleteProperty(gl, name);
      return { again, plain };
    }, grade);
    // The number of draws in the graded frame is set aside, as it is not checked. Everything else
    // must be 0, `getError` too, because it makes the page wait for the GPU.
    const { drawArrays, ...made } = counts.again;
    expect(made).toEqual({ createTexture: 0, createFramebuffer: 0, texImage2D: 0, texStorage2D: 0, getError: 0 });
    expect(counts.plain.drawArrays).toBe(1);
  });

  test('that stops drawing leaves no old picture in a read-back', async () => {
    const result = await page.run(({ Compositor, picture, draw, readSmall, readPoint }) => {
      const comp = new Compositor(document.createElement('canvas'));
      comp.setSize(20, 20, 20, 20);
      const frame = () => {
        comp.begin();
        draw(comp, picture(comp, 'a', '#f00'));
        comp.end();
        readSmall(comp, 20, 20);
      };
      const refused = (work: () => void) => {
        try {
          work();
          return false;
        } catch {
          return true;
        }
      };
      // One frame is drawn while all is well, so that there is an old picture that a read-back
      // could wrongly return.
      frame();
      const before = comp.lost;
      comp.gpu.gl.getExtension('WEBGL_lose_context')!.loseContext();
      return { before, after: comp.lost, frame: refused(frame), point: refused(() => readPoint(comp, 0, 0)) };
    });
    expect(result).toEqual({ before: false, after: true, frame: true, point: true });
  });

  test('is stood in for by the processor, which draws in its own way and the same', async () => {
    const grades = {
      own: { ...defaultGrade(), exposure: 0.3, contrast: 0.4, vignette: 0.5 },
      over: { ...defaultGrade(), fade: 0.3, layers: [colorNode('a', offsetWheels(0.2), { mask: LEFT_HALF })] },
    };
    const apart = await page.run(({ Compositor, picture, draw, adjust, readSmall }, { own, over }) => {
      const paint = (context: CanvasRenderingContext2D) => {
        const fill = context.createLinearGradient(0, 0, 320, 180);
        for (const [i, color] of ['#000', '#c42', '#2ac', '#fff'].entries()) fill.addColorStop(i / 3, color);
        context.fillStyle = fill;
        context.fillRect(0, 0, 320, 180);
      };
      const frames = [true, false].map((isSoftware) => {
        const comp = new Compositor(document.createElement('canvas'));
        // The first compositor stays as it found itself; the second is told that it does not run
        // on the processor, and gets a finer format, before its size is set and anything is drawn.
        if (!isSoftware) Object.assign(comp.gpu, { isSoftware, fineFormat: comp.gpu.gl.RGBA16F });
        comp.setSize(320, 180, 320, 180);
        comp.begin();
        draw(comp, { ...picture(comp, 'a', paint), grade: own, opacity: 0.7 });
        adjust(comp, over);
        const frame = readSmall(comp, 320, 180);
        comp.dispose();
        return frame;
      });
      return frames[0]!.reduce((most, value, i) => Math.max(most, Math.abs(value - frames[1]![i]!)), 0);
    }, grades);
    expect(apart).toBeLessThanOrEqual(1);
  });

  test('is stood in for with fewer passes, which nobody sees', async () => {
    const apart = await page.run(async ({ beginFrame, picture, draw, readSmall }) => {
      const comp = beginFrame();
      const footage = picture(comp, 'footage', '#000');
      // The value rises by one every 64 pixels and starts again after 255, so rounding has every
      // level to go wrong at.
      const pixels = Uint8Array.from({ length: 320 * 180 * 4 }, (_, i) => (i % 4 === 3 ? 255 : i >> 8));
      comp.uploadPixels('footage', 320, 180, pixels);
      const soft = ['#000', '#fff'].map((color) =>
        picture(comp, color, (context) => {
          const fill = context.createLinearGradient(0, 0, 320, 180);
          fill.addColorStop(0, color);
          fill.addColorStop(1, 'transparent');
          context.fillStyle = fill;
          context.fillRect(0, 0, 320, 180);
        }),
      );
      // Only of bitmaps is it known which part shows.
      const marks = (context: CanvasRenderingContext2D) => {
        context.fillStyle = '#f80';
        // Lines one pixel wide: a shown part that was cut too tightly by a single pixel would lose
        // them.
        context.fillRect(200, 10, 1, 30);
        context.fillRect(230, 60, 40, 1);
      };
      const whole = picture(comp, 'whole', marks);
      const canvas = document.createElement('canvas');
      canvas.width = 320;
      canvas.height = 180;
      const context = canvas.getContext('2d')!;
      // A bitmap is a snapshot, so this one has to be made before the marks are painted.
      comp.upload('nothing', await createImageBitmap(canvas), 320, 180);
      marks(context);
      comp.upload('part', await createImageBitmap(canvas), 320, 180);

      const look = (coarse: boolean, key: string, layers: number) => {
        comp.begin(coarse);
        draw(comp, footage);
        draw(comp, { ...whole, key });
        draw(comp, { ...whole, key, rotation: 30, x: 20, y: -10, scale: 0.7, flipX: true });
        draw(comp, { ...whole, key: 'nothing' });
        // Twenty faint layers, black and white by turns, would add up any rounding that fewer
        // passes bring with them.
        for (let i = 0; i < layers; i++) draw(comp, { ...soft[i % 2]!, opacity: 0.1, width: 320 + 20 * i });
        return readSmall(comp, 320, 180);
      };
      return [0, 20].map((layers) => {
        const expected = look(false, 'whole', layers);
        return look(true, 'part', layers).reduce((most, value, i) => Math.max(most, Math.abs(value - expected[i]!)), 0);
      });
    });
    expect(Math.max(...apart)).toBeLessThanOrEqual(1);
  });

  test('keeps pixels that are only lent as clean in small as uploaded ones', async () => {
    const [uploaded, lent] = await page.run(({ beginFrame, draw, readSmall }) => {
      // Rows of black and white, which are grey in small.
      const stripes = Uint8Array.from({ length: 320 * 180 * 4 }, (_, i) => (i % 4 === 3 || i % 2560 < 1280 ? 255 : 0));
      // A row is 320 × 4 = 1280 bytes, so white and black rows alternate, with full alpha. Drawn
      // at a tenth of the size, a read without smaller copies would pick out single rows instead
      // of their grey.
      return (['uploadPixels', 'lendPixels'] as const).map((put) => {
        const comp = beginFrame();
        comp[put]('card', 320, 180, stripes);
        comp.addMipmaps('card');
        draw(comp, { key: 'card', width: 320, height: 180, x: 3, y: 1, scale: 0.1, rotation: 0, opacity: 1 });
        return [...readSmall(comp, 320, 180)];
      });
    });
    expect(lent).toEqual(uploaded);
  });

  test('gets everything back from a compositor that is disposed of, once or twice', async () => {
    const lost = await page.run(({ Compositor, beginFrame }) => {
      const lasting = beginFrame();
      for (let i = 0; i < 20; i++) {
        const comp = new Compositor(document.createElement('canvas'));
        comp.setSize(16, 16, 16, 16);
        comp.dispose();
        // The second call finds nothing left to give back and must not throw.
        comp.dispose();
      }
      return lasting.lost;
    });
    // A page may have 16 contexts: were they not given back, the oldest would have been taken away.
    expect(lost).toBe(false);
  });
});
