import { afterAll, beforeAll, expect, test } from 'vitest';
import { defaultFrame, type PhotoFrame } from '#shared/layers/photoFrame.ts';
import { type Asset, createProject, DEFAULT_TRANSFORM, newClip, type Project } from '#shared/project.ts';
import type * as Kit from './frameKit.ts';
import { openPage, type TestPage } from './page.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/frameKit.ts');
});
afterAll(() => page.close());

/** A red picture of half the frame's size, in a frame. */
function film(frame: Partial<PhotoFrame>, width = 320, height = 180): Project {
  const project = createProject();
  const red = { id: 'red', kind: 'image', width, height, path: '', name: '', duration: 0, fps: 0, size: 0 };
  const asset = { ...red, hasAudio: false, hasVideo: true, codec: '' } as Asset;
  const clip = newClip({
    ...{ id: 'photo', kind: 'image', name: '', assetId: 'red', trackId: project.tracks[0]!.id, start: 0, duration: 5 },
    transform: { ...DEFAULT_TRANSFORM, scale: 0.5, flipH: true },
    frame: { ...defaultFrame('polaroid'), tilt: 0, color: '#00ff00', ...frame },
  });
  return { ...project, width: 320, height: 180, assets: { red: asset }, clips: { photo: clip } };
}

test('the card shows round its picture and moves with it', async () => {
  const [rest, coming] = await page.run(
    ({ beginFrame, showProject, frameColors }, projects) =>
      projects.map(({ project, t }) => {
        const comp = beginFrame();
        showProject(comp, project, t);
        // The picture's middle, the wide lower border, and what lies beside the card.
        return frameColors(comp, [160, 90], [160, 144], [60, 90]);
      }),
    [
      { project: film({}), t: 2 },
      { project: film({ enter: 'slide' }), t: 0.2 },
    ],
  );
  expect(rest).toEqual([
    [255, 0, 0],
    [0, 255, 0],
    [0, 0, 0],
  ]);
  // It still rises to its place: the picture is where the border will be.
  expect(coming![1]).toEqual([255, 0, 0]);
});

test('a frame is painted again when it looks different, not when it leans', async () => {
  const uploads = await page.run(
    ({ beginFrame, showProject }, projects) => {
      const comp = beginFrame();
      const { upload } = comp;
      let count = 0;
      comp.upload = (key, ...rest) => {
        if (key.startsWith('frame:')) count++;
        upload.call(comp, key, ...rest);
      };
      const counts = projects.map((project) => {
        showProject(comp, project, 2);
        return count;
      });
      comp.upload = upload;
      return counts;
    },
    [film({}), film({ tilt: 5, enter: 'none' }), film({ caption: 'صيف' })],
  );
  expect(uploads).toEqual([2, 2, 4]);
});

test.each([
  ['a wide photo', 320, 180, true],
  ['a square photo', 180, 180, true],
  ['a photo that is nearly square', 200, 180, true],
  ['an upright photo', 140, 180, false],
])('the holes of a film are in its wide borders: %s', async (_, width, height, above) => {
  const holes = await page.run(
    ({ beginFrame, readSmall, showProject }, project) => {
      const comp = beginFrame();
      showProject(comp, project, 2);
      const pixels = readSmall(comp, 320, 180);
      const places = { above: 0, beside: 0 };
      // The film is green and the photo red.
      for (let i = 0; i < pixels.length; i += 4) {
        if (pixels[i + 2]! < 128) continue;
        const y = Math.floor(i / 4 / 320);
        if (y > 50 && y < 130) places.beside++;
        else places.above++;
      }
      return places;
    },
    film({ style: 'film' }, width, height),
  );
  expect(holes.above > holes.beside).toBe(above);
});
