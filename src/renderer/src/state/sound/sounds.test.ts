import { beforeEach, expect, it } from 'vitest';
import { TRANSITIONS } from '#shared/motion/transitions.ts';
import { asset, host, projectWith } from '../testing.ts';

const store = await import('../store.ts');
const { get, set } = store;

beforeEach(() => {
  set({ project: projectWith([]), mySounds: [], sfxFavs: [], lang: 'en' });
  host.writeSfx = async (name) => `/sfx/${name}`;
});

/** As if the file had been imported before: only a browser can try new ones. */
function imported(path: string): void {
  store.edit(({ assets }) => {
    assets.sound = asset({
      id: 'sound',
      path,
      name: store.fileName(path),
      kind: 'audio',
      hasVideo: false,
      duration: 0.8,
    });
  });
}

it('places a sound twice from one media item, named in the user’s language', async () => {
  imported('/sfx/qirvane-sfx-whoosh-short-v2.wav');
  const ids = [await store.addSfx('whoosh-short'), await store.addSfx('whoosh-short')];
  expect(new Set(ids).size).toBe(2);
  const { assets, clips } = get().project;
  expect(Object.values(assets)).toMatchObject([{ name: 'Short whoosh' }]);
  expect(ids.map((id) => clips[id!]?.name)).toEqual(['Short whoosh', 'Short whoosh']);
  expect(store.isEffect(assets.sound!)).toBe(true);

  store.patchAsset('sound', { name: 'My swish' });
  await store.addSfx('whoosh-short');
  expect(Object.values(get().project.assets)).toMatchObject([{ name: 'My swish' }]);
});

it('counts the sounds of all transitions as effects, under which no music goes down', async () => {
  const paths = ['/talks/qirvane-review.wav'];
  host.writeSfx = async (name) => {
    paths.push(`/sfx/${name}`);
    throw new Error('enough');
  };
  await Promise.allSettled(TRANSITIONS.map(({ id }) => store.transitionSound(id, 0.5)));
  const talks = paths.filter((path) => !store.isEffect(asset({ id: path, path })));
  expect([paths.length, talks]).toEqual([1 + TRANSITIONS.length, ['/talks/qirvane-review.wav']]);
});

it('finds the pack again after the host once failed to tell where it is', async () => {
  imported('/sfx/varnick/ui/switch38.ogg');
  host.sfxPackDir = async () => {
    throw new Error('busy');
  };
  expect(await store.addSfx('v-ui-switch38')).toBeNull();
  host.sfxPackDir = async () => '/sfx/varnick';
  set({ lang: 'ar' });
  expect(await store.addSfx('v-ui-switch38')).not.toBeNull();
  expect(Object.values(get().project.assets)).toMatchObject([{ name: 'سويتش ٣٨' }]);
  expect(store.isEffect(get().project.assets.sound!)).toBe(true);
  expect(await store.packSoundPath('v-ui-switch39')).toBeNull();
});

it('changes nothing for a sound that can’t be had, or comes when another project is open', async () => {
  const { project } = get();
  expect(await store.addSfx('of a later version')).toBeNull();
  host.writeSfx = async () => {
    throw new Error('disk full');
  };
  expect(await store.addSfx('pop-soft')).toBeNull();
  expect(get().project).toBe(project);

  const next = projectWith([]);
  host.writeSfx = async (name) => {
    set({ project: next });
    return name;
  };
  expect(await store.addSfx('pop-soft')).toBeNull();
  expect(get().project).toBe(next);
});

it.each([
  ['error_beep.wav', 'ding'],
  ['Footstep_hit.wav', 'steps'],
  ['guitar.wav', 'click'],
  ['mystery.mp3', 'hit'],
])('takes %s for a %s', (name, kind) => {
  expect(store.guessSfxKind(name)).toBe(kind);
});

it('keeps the user’s own sounds and favourites', () => {
  store.addToMySounds(['/a/boom.final.wav', 'C:\\b\\click.mp3']);
  store.setMySoundKind('/a/boom.final.wav', 'riser');
  store.addToMySounds(['/a/boom.final.wav', '/c/bell.ogg', '/c/bell.ogg']);
  expect(get().mySounds).toEqual([
    { path: '/a/boom.final.wav', name: 'boom.final', kind: 'riser' },
    { path: 'C:\\b\\click.mp3', name: 'click', kind: 'click' },
    { path: '/c/bell.ogg', name: 'bell', kind: 'ding' },
  ]);
  store.removeMySound('/c/bell.ogg');
  expect(get().mySounds).toHaveLength(2);

  store.toggleSfxFav('pop-soft');
  store.toggleSfxFav('my:/c/bell.ogg');
  store.toggleSfxFav('pop-soft');
  expect(get().sfxFavs).toEqual(['my:/c/bell.ogg']);
});
