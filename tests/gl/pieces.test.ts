/** Glass panels, 3D titles and retouched faces in the frame. */

import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEFAULT_GLASS, DEFAULT_LOGO } from '#shared/layers/glass.ts';
import { DEFAULT_ICON } from '#shared/layers/icon.ts';
import { newRetouch } from '#shared/layers/retouch.ts';
import { DEFAULT_TEXT3D } from '#shared/layers/text3d.ts';
import { type Asset, type Clip, createProject, newClip, newTrack, type Project } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { BLUE, expectColors, GREEN, RED } from './colors.ts';
import type * as Kit from './frameKit.ts';
import { openPage, type TestPage } from './page.ts';

/**
 * One page serves all tests here. The callbacks given to page.run get the kit's exports first and
 * the test's own value second.
 */
let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/frameKit.ts');
});
afterAll(() => page.close());

const SIZE = { width: 320, height: 180 };
const TRACK = '/face.json';

/** Pictures are filled with the colour that they are named after. The first clip is in front. */
function film(...rows: Partial<Clip>[]): Project {
  // Each picture has the size of the frame, 320 by 180.
  const file = { ...SIZE, path: '', duration: 0, fps: 0, size: 0, hasAudio: false, hasVideo: true, codec: '' };
  const tracks = { marks: { path: TRACK, start: 0, end: 10 } };
  // The ids are CSS colour names, in which lime is the full #00ff00 and green only #008000.
  const assets = ['red', 'blue', 'lime'].map((id): Asset => ({ ...file, id, name: id, kind: 'image', tracks }));
  // The row is spread last, so it can replace any default: RED_PICTURE turns the kind from text
  // into image. Row i lies on track i, which makes the order of the rows the order of the tracks.
  const clips = rows.map((row, i) =>
    newClip({ id: `clip${i}`, kind: 'text', name: '', trackId: `track${i}`, start: 0, duration: 10, ...row }),
  );
  return {
    ...createProject(),
    ...SIZE,
    tracks: rows.map((_, i) => ({ ...newTrack('visual'), id: `track${i}` })),
    clips: Object.fromEntries(clips.map((clip) => [clip.id, clip])),
    assets: Object.fromEntries(assets.map((asset) => [asset.id, asset])),
  };
}

const RED_PICTURE = { kind: 'image', assetId: 'red' } as const;

test('a panel carries its words and its logo side by side, and leaves no room for a logo that can’t be drawn', async () => {
  // Letters and background share one blue, so a sample needn't hit the thin stroke of the I.
  const text = { ...DEFAULT_TEXT, content: 'I', color: '#0000ff', bgColor: '#0000ff', shadow: false, fontSize: 40 };
  // The panel fills the frame, and without bending, blur or edge these can't colour the sampled
  // points.
  const glass = { ...DEFAULT_GLASS, w: 1, h: 1, refract: 0, blur: 0, edge: 0 };
  const logo = { ...DEFAULT_LOGO, asset: 'lime', icon: null, size: 0.3 };
  // Every plain object inherits a property named constructor, so a careless lookup by name would
  // find something for the third look although no such icon exists.
  const looks = [
    { logo },
    { logo: { ...logo, place: 'left' as const } },
    { logo: { ...DEFAULT_LOGO, icon: 'constructor' } },
  ];
  const projects = looks.map((look) => film({ text, glass: { ...glass, ...look } }, RED_PICTURE));
  const [right, left, none] = await page.run(
    ({ beginFrame, showProject, frameColors }, projects) =>
      projects.map((project) => {
        const comp = beginFrame();
        showProject(comp, project);
        // The outer points lie 35 pixels to each side of the middle, where word and logo stand
        // when there are two of them. A word alone stands at 160.
        return frameColors(comp, [125, 90], [160, 90], [195, 90]);
      }),
    projects,
  );
  expectColors([right![0]!, right![2]!], [BLUE, GREEN], 1);
  expectColors([left![0]!, left![2]!], [GREEN, BLUE], 1);
  expectColors([none![1]!], [BLUE], 1);
  // No logo and no empty place for one: the red picture shows through the panel at the right. The
  // glass may shade it, so only its red is checked.
  expect(none![2]![0]).toBeGreaterThan(150);
});

test('icons stand in the frame, by themselves and as a panel’s logo', async () => {
  const icon = { ...DEFAULT_ICON, name: 'square', color: '#00ff00', stroke: 3, motion: 'none' } as const;
  const logo = { ...DEFAULT_LOGO, icon: 'square', color: '#00ff00', size: 0.3 };
  // Without the text the logo stands alone in the middle of the panel, where the points below
  // expect it.
  const glass = { ...DEFAULT_GLASS, w: 1, h: 1, refract: 0, blur: 0, edge: 0, showText: false, logo };
  const colors = await page.run(
    ({ beginFrame, showProject, frameColors }, projects) =>
      projects.map((project) => {
        const comp = beginFrame();
        showProject(comp, project);
        // The middle of the square's left side, and of the square.
        return frameColors(comp, [project.clips.clip0!.icon ? 143 : 140, 90], [160, 90]);
      }),
    [film({ icon }, RED_PICTURE), film({ glass }, RED_PICTURE)],
  );
  expectColors(colors[0]!, [GREEN, RED], 8);
  expectColors([colors[1]![0]!], [GREEN], 20);
  // The square is only an outline, so the red picture shows through its middle, here behind glass.
  expect(colors[1]![1]![0]).toBeGreaterThan(150);
});

test('the letters of a 3D title are measured once, however they move and look', async () => {
  const text = { ...DEFAULT_TEXT, fontSize: 40 };
  const title = (content: string, look = {}) =>
    film({ text: { ...text, content }, text3d: { ...DEFAULT_TEXT3D, ...look } }, RED_PICTURE);
  const { counts, middle } = await page.run(
    ({ beginFrame, showProject, frameColors }, projects) => {
      const comp = beginFrame();
      // The method is wrapped on this one compositor to count its calls, and put back after the
      // last project. All four projects must use the same compositor, or nothing measured earlier
      // could be used again.
      const { uploadField } = comp;
      let count = 0;
      comp.uploadField = (...field) => {
        count++;
        uploadField.apply(comp, field);
      };
      const counts = projects.map((project, i) => {
        count = 0;
        // The index is also the time, so the second title, equal to the first, is seen a second
        // later.
        showProject(comp, project, i);
        return count;
      });
      comp.uploadField = uploadField;
      return { counts, middle: frameColors(comp, [160, 90]) };
    },
    [title('▮'), title('▮'), title('▮', { material: 'clay', turn: 30 }), title('▮▮▮', { material: 'silver' })],
  );
  // The first title is measured. A later time, another material and a turn need nothing new, but
  // three letters instead of one do.
  expect(counts).toEqual([1, 0, 0, 1]);
  // The red picture has no green, so any at this point comes from the title that was shown last.
  expect(middle[0]![1]).toBeGreaterThan(50);
});

test('a face is retouched for as long as it is seen', async () => {
  // Its lips are in the middle.
  const row = Array.from({ length: 32 }, () => 0.5);
  // The first number of a sample is its time, and the sixth says whether the face is seen: 1 at 0
  // and 1 seconds, 0 at 2 and 3. Each call of with returns a copy, so the shared row stays as it
  // is.
  const samples = [0, 1, 2, 3].map((t) =>
    row
      .with(0, t)
      .with(5, Number(t < 2))
      .with(21, 0),
  );
  const retouch = { ...newRetouch('marks'), lips: 1, lipColor: '#0000ff' };
  const [seen, gone] = await page.run(
    async ({ beginFrame, showProject, frameColors, loadTrack }, { project, path, track }) => {
      // This has to come before loadTrack. It answers every address with the track, and stays in
      // place for whatever runs in this page afterwards.
      globalThis.fetch = async () => new Response(JSON.stringify(track));
      await loadTrack(path);
      const comp = beginFrame();
      return [1, 2].map((t) => {
        showProject(comp, project, t);
        return frameColors(comp, [160, 90])[0]!;
      });
    },
    { project: film({ kind: 'video', assetId: 'red', retouch }), path: TRACK, track: { start: 0, end: 3, samples } },
  );
  expect(seen![2]).toBeGreaterThan(50);
  // The clip lasts ten seconds and is still shown at 2, but the face is gone by then, so the
  // picture has to be its plain red again.
  expect(gone).toEqual(RED);
});
