/** A clip that is pinned onto a surface is drawn there, and nothing of it where it would lie flat. */

import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEFAULT_CHROMA } from '#shared/color/chroma.ts';
import { DEFAULT_FLASH } from '#shared/layers/person.ts';
import { type Asset, createProject, newClip, newTrack, type Project } from '#shared/project.ts';
import type * as Kit from './frameKit.ts';
import { openPage, type TestPage } from './page.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/frameKit.ts');
});
afterAll(() => page.close());

const TRACK = 'http://localhost/quad.json';
/**
 * This name is both the key of the track in the asset and what the pin refers to, so the two must
 * stay equal. The numbers after the @ begin with the same four corners as CORNERS.
 */
const QUAD = 'quad@0.100,0.100,0.400,0.100,0.400,0.400,0.100,0.400,0.00';
/**
 * Pairs of x and y as shares of the frame. In 320 by 180 pixels the surface reaches from 32 to 128
 * across and from 18 to 72 down.
 */
const CORNERS = [0.1, 0.1, 0.4, 0.1, 0.4, 0.4, 0.1, 0.4];

/**
 * The second spread wins, so the kind is video.
 */
const file = (id: string): Asset => ({
  ...{ id, name: id, path: '', kind: 'image', duration: 0, width: 320, height: 180, fps: 0, codec: '', size: 0 },
  ...{ kind: 'video', hasAudio: false, hasVideo: true, tracks: { [QUAD]: { path: TRACK, start: 0, end: 9 } } },
});

function pinned(): Project {
  const clip = { kind: 'video', name: '', start: 0, duration: 9 } as const;
  // The pin names the clip below as its footage. The flash at time 0 tells by its green whether
  // the clip is drawn flat.
  const picture = {
    pin: { footage: 'below', track: QUAD, fixes: [] },
    flash: { ...DEFAULT_FLASH, times: [0], color: '#00ff00' },
    chroma: { ...DEFAULT_CHROMA, color: '#0000ff' },
  };
  return {
    ...createProject(),
    ...{ width: 320, height: 180, assets: { red: file('red'), blue: file('blue') } },
    tracks: ['front', 'back'].map((id) => ({ ...newTrack('visual'), id })),
    clips: {
      above: newClip({ ...clip, ...picture, id: 'above', trackId: 'front', assetId: 'red' }),
      below: newClip({ ...clip, id: 'below', trackId: 'back', assetId: 'blue' }),
    },
  };
}

test('a pinned clip lies on its surface as soon as that is known', async () => {
  // A single sample at time 0, whose last eight numbers are the corners.
  const samples = [[0, 0.25, 0.25, 0.3, 0.3, 1, ...CORNERS]];
  const [before, after] = await page.run(
    async ({ beginFrame, showProject, frameColors, loadTrack }, { project, path, samples }) => {
      const comp = beginFrame();
      const look = () => {
        showProject(comp, project);
        // The first point is the middle of the surface, 0.25 of the width and height. The second
        // lies well outside it.
        return frameColors(comp, [80, 45], [240, 130]);
      };
      // The first look has to happen while the track can't be had, so the address fails until that
      // look is done.
      globalThis.fetch = async () => new Response('', { status: 404 });
      const before = look();
      globalThis.fetch = async () => Response.json({ samples });
      await loadTrack(path);
      await loadTrack(path);
      return [before, look()];
    },
    { project: pinned(), path: TRACK, samples },
  );
  // Flat, it flashes all over the frame.
  const flash = [0, 255, 0];
  expect(before).toEqual([flash, flash]);
  // Red is the pinned clip on its surface. Blue is the clip below, which nothing covers elsewhere.
  expect(after).toEqual([
    [255, 0, 0],
    [0, 0, 255],
  ]);
});
