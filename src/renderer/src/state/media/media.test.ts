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
    expect(get().importing).toBe(7);
    await vi.advanceTimersByTimeAsync(100);
    const ids = ['picture 30', 'picture 10', 'picture 20', 'picture 5'];
    expect(await imported).toEqual([...ids, 'picture 10']);
    expect(await again).toEqual(['picture 10']);
    expect(Object.keys(get().project.assets)).toEqual(ids);
    expect(looked).toHaveLength(5);
    expect(get()).toMatchObject({ importing: 0, notTaken: ['13'] });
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
});

describe('the test whether a file plays', () => {
  type Film = { event?: string; videoWidth?: number; duration?: number; seeks?: number };

  class FilmElement extends EventTarget {
    released = false;
    videoWidth = 640;
    duration = 10;
    seeks = 2;
    event = 'loadeddata';

    #tell(event: string): void {
      setTimeout(() => this.dispatchEvent(new Event(event)), 10);
    }
    set src(_: string) {
      this.#tell(this.event);
    }
    set currentTime(_: number) {
      if (this.seeks-- > 0) this.#tell('seeked');
    }
    removeAttribute(): void {
      this.released = true;
    }
    load(): void {}
  }

  it.each<[string, Film, boolean, number]>([
    ['a film that jumps', {}, true, 100],
    ['one that can’t be read', { event: 'error' }, false, 100],
    ['one that says nothing', { event: 'stalled' }, false, 12_000],
    ['one without a picture', { videoWidth: 0 }, false, 100],
    ['one too short to jump in', { duration: 0.9, seeks: 0 }, true, 100],
    ['one that hangs at a jump', { seeks: 1 }, false, 4100],
  ])('%s', async (_, film, answer, limit) => {
    const element = Object.assign(new FilmElement(), film);
    vi.stubGlobal('HTMLAudioElement', class {});
    vi.stubGlobal('document', { createElement: () => element });
    const plays = store.canPlay('media://local/film.mp4', 'video');
    await vi.advanceTimersByTimeAsync(limit);
    expect(element.released).toBe(true);
    expect(await plays).toBe(answer);
    expect(vi.getTimerCount()).toBe(0);
  });
});
