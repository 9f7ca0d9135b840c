import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { ANIM_PRESETS } from '#shared/motion/anims.ts';
import { createProject, newTrack } from '#shared/project.ts';
import { openPage, type TestPage } from '../gl/page.ts';
import type * as Kit from './titleKit.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/text/titleKit.ts');
});
afterAll(() => page.close());

const MIXED = 'جربت iPhone Pro Max.\nMake it كل يوم';
const PARTS = ANIM_PRESETS.filter((preset) => preset.kind === 'parts').map((preset) => preset.id);

describe('words', () => {
  test.each([
    'جربت iPhone Pro النهارده',
    'هاتف (Pro Max) جديد، بسعر 50% أقل!',
    'الiPhone Pro وصل',
    'My نص جميل جدا in English',
    'Save 3,500 today',
    'جربت iPhone 15 😍 النهارده 🇪🇬 👩🏽‍🚀 ok',
  ])('stand where the platform has them: %s', async (content) => {
    const { title, page: own } = await page.run(({ wordPlaces }, line) => wordPlaces(line), content);
    expect(title).toHaveLength(own.length);
    const apart = title.flatMap(([from, to], i) => [Math.abs(from - own[i]![0]), Math.abs(to - own[i]![1])]);
    expect(Math.max(...apart)).toBeLessThan(1.5);
  });

  test.each(PARTS)('come to rest where the plain text has them: %s', async (id) => {
    const apart = await page.run(
      ({ opacities, title }, given) => {
        const { title: own, plain } = opacities(title(given), 0.9999);
        const sum = (all: number[]) => all.reduce((a, b) => a + b);
        return { there: sum(plain) > 0, share: sum(own.map((value, i) => Math.abs(value - plain[i]!))) / sum(plain) };
      },
      { text: { content: MIXED, stretch: { p: 1 } }, anim: { in: { id, duration: 1 } } },
    );
    expect(apart.there).toBe(true);
    expect(apart.share).toBeLessThan(0.04);
  });

  test.each([
    ['as they come in', { anim: { in: { id: 'wipe', duration: 1 } } }, {}],
    ['in an echo', {}, { echo: { color: '#ffffff', count: 1, x: 0, y: 0 } }],
  ])('stay set apart from the first picture on: %s', async (_, moving, style) => {
    const beside = await page.run(
      ({ opacities, title }, given) => {
        const { title: own, plain } = opacities(title(given), 0.9999);
        return own.filter((value, i) => Math.abs(value - plain[i]!) > 100).length / plain.filter(Boolean).length;
      },
      { ...moving, text: { content: 'PART 01', spacing: 0.3, ...style } },
    );
    expect(beside).toBeLessThan(0.01);
  });

  test.each(['typewriter', 'wordsFade', 'wipe'])('are seen only where they stay: %s', async (id) => {
    const shares = await page.run(
      ({ opacities, title }, given) =>
        [0.2, 0.4, 0.6, 0.8].map((t) => {
          const { title: own, plain } = opacities(title(given), t);
          const outside = own.filter((value, i) => value > plain[i]! + 60).length;
          return { outside: outside / plain.filter(Boolean).length, shown: own.filter(Boolean).length };
        }),
      { text: { content: MIXED }, anim: { in: { id, duration: 1 } } },
    );
    expect(Math.max(...shares.map((share) => share.outside))).toBeLessThan(0.01);
    expect(shares.map((share) => share.shown)).toEqual(shares.map((share) => share.shown).toSorted((a, b) => a - b));
  });
});

test.each([
  ['an animation of its words', { anim: { in: { id: 'wordsUp', duration: 1 } } }, [0.3, 0.9]],
  ['a mark', { text: { marks: { words: [0], kind: 'circle' as const, color: '#f00' } } }, [0.3]],
  ['a decoration', { text: { deco: { kind: 'sparks' as const, color: '#f00' } } }, [0.3, 0.9]],
  ['a word in its turn', { text: { content: 'one two', karaoke: '#f00' } }, [2.1]],
  ['a wave', { text: { wave: { height: 0.1, speed: 1 } } }, [0.3, 0.9, 2.1, 3]],
])('a title is drawn again only while something moves: %s', async (_, given, moving) => {
  const drawn = await page.run(({ title, TitleCanvas }, input) => {
    const canvas = new TitleCanvas();
    return [0.3, 0.9, 2.1, 3].filter((t) => {
      canvas.render(title(input), t - 0.01, 10_000);
      return canvas.render(title(input), t, 10_000);
    });
  }, given);
  expect(drawn).toEqual(moving);
});

test('in a frame, a text is a title for as long as its words move', async () => {
  const track = newTrack('visual');
  const project = { ...createProject(), width: 320, height: 180, tracks: [track] };
  const lit = await page.run(
    ({ beginFrame, readSmall, showProject, title }, { film, trackId }) => {
      const text = { content: 'one two', fontSize: 40 };
      const clip = { ...title({ text, anim: { in: { id: 'typewriter', duration: 1 } } }), trackId };
      return [0, 0.5, 2, 0.5].map((t) => {
        const comp = beginFrame();
        showProject(comp, { ...film, clips: { [clip.id]: clip } }, t);
        return readSmall(comp, 320, 180).filter((value, i) => i % 4 === 0 && value > 128).length;
      });
    },
    { film: project, trackId: track.id },
  );
  const [start, half, rest, again] = lit;
  expect(start).toBe(0);
  expect(half).toBeGreaterThan(0);
  expect(rest).toBeGreaterThan(1.5 * half!);
  expect(again).toBe(half);
});
