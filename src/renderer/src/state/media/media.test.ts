import '../testing.ts';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import * as store from '../store.ts';
import { asset, host, projectWith } from '../testing.ts';

const { get, set } = store;

store.keepMediaFilled();

function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

beforeEach(() => {
  vi.useFakeTimers();
  set({ ...store.CLIP_STATE, project: projectWith([]), past: [], future: [], gesture: null });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe('importing', () => {
  /** Pictures, named after the milliseconds that it takes to look at them. */
  let looked: string[] = [];

  beforeEach(() => {
    looked = [];
    vi.stubGlobal('fetch', async () => new Response());
    vi.stubGlobal('createImageBitmap', async () => ({ close() {} }));
    host.probe = async (path) => {
      looked.push(path);
      await wait(Number(path));
      if (path === '13') throw new Error('no picture');
      return asset({ id: `picture ${path}`, path, kind: 'image', hasAudio: false });
    };
  });

  it('lists files in the order given and names those that were not taken', async () => {
    const imported = store.importPaths(['30', '13', '10', '20', '5', '10']);
    const again = store.importPaths(['10']);
    expect(get()).toMatchObject({ importing: 7, arriving: ['30', '13', '10', '20', '5'] });
    await vi.advanceTimersByTimeAsync(100);
    const ids = ['picture 30', 'picture 10', 'picture 20', 'picture 5'];
    expect(await imported).toEqual([...ids, 'picture 10']);
    expect(await again).toEqual(['picture 10']);
    expect(Object.keys(get().project.assets)).toEqual(ids);
    expect(looked).toHaveLength(5);
    expect(get()).toMatchObject({ importing: 0, arriving: [], notTaken: ['13'] });
  });

  it('adds nothing to a project that was opened meanwhile', async () => {
    const imported = store.importPaths(['10', '20']);
    set({ project: projectWith([]) });
    await vi.advanceTimersByTimeAsync(100);
    expect(await imported).toEqual([]);
    expect(get()).toMatchObject({ importing: 0, project: { assets: {} } });
  });

  it('asks again for thumbnails that an undo took back', async () => {
    host.makeThumbs = async () => {
      await wait(10);
      return { thumb: '/thumb.jpg' };
    };
    store.importPaths(['1']);
    await vi.advanceTimersByTimeAsync(5);
    store.addMediaFolder();
    await vi.advanceTimersByTimeAsync(50);
    expect(get().project.assets['picture 1']?.thumb).toBe('/thumb.jpg');
    store.undo();
    expect(get().project.assets['picture 1']?.thumb).toBeUndefined();
    await vi.advanceTimersByTimeAsync(50);
    expect(get().project.assets['picture 1']?.thumb).toBe('/thumb.jpg');
  });

  it('asks how the files of an earlier version are read, and replaces a copy that has gone', async () => {
    const files = new Set(['/a/copy.png']);
    host.fileExists = async (path) => files.has(path);
    host.makeProxy = async () => '/a/new.png';
    host.probe = async (path) => asset({ id: 'again', path, kind: 'image', width: 40 });
    vi.stubGlobal('fetch', async (url: string) => {
      if (!url.endsWith('.png')) throw new Error('unknown');
      return new Response();
    });
    const picture = (id: string, proxyPath: string) => asset({ id, kind: 'image', proxyPath, hasAudio: false });
    const project = projectWith([]);
    const assets = { kept: picture('kept', '/a/copy.png'), gone: picture('gone', '/a/gone.png') };
    set({ project: { ...project, assets } });
    await vi.advanceTimersByTimeAsync(10);
    expect(get().project.assets).toMatchObject({
      kept: { proxyPath: '/a/copy.png', width: 1280 },
      gone: { proxyPath: '/a/new.png', width: 40 },
    });
  });
});
