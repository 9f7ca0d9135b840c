import '../testing.ts';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { asset, host } from '../testing.ts';
import { canPlay, playableAsset } from './playableAsset.ts';

class FilmElement extends EventTarget {
  released = false;
  videoWidth = 640;
  duration = 10;
  /** How many jumps it makes before it hangs. */
  jumps = 2;
  /** How many milliseconds a jump takes, and how many pictures are decoded meanwhile. */
  takes = 10;
  decodes = 1;
  /** How many seconds too late it lands. */
  late = 0;
  event = 'loadeddata';
  webkitAudioDecodedByteCount = 100;
  /** How often its picture can't be read. */
  unreadable = 0;
  shown = 0;
  webkitDecodedFrameCount = 0;
  #jumped = Number.POSITIVE_INFINITY;
  #coming?: ReturnType<typeof setTimeout>;

  get webkitVideoDecodedByteCount(): number {
    const share = Math.min(1, Math.max(0, (performance.now() - this.#jumped) / this.takes));
    return share * this.decodes;
  }
  #tell(event: string, after = 10): void {
    this.#coming = setTimeout(() => this.dispatchEvent(new Event(event)), after);
  }
  set src(_: string) {
    this.#tell(this.event);
  }
  set currentTime(second: number) {
    this.shown = second + this.late;
    if (this.jumps-- <= 0) return;
    this.#jumped = performance.now();
    this.webkitDecodedFrameCount += this.decodes;
    this.#tell('seeked', this.takes);
  }
  removeAttribute(): void {
    this.released = true;
    clearTimeout(this.#coming);
  }
  load(): void {}
}

class Frame {
  timestamp: number;
  constructor(element: FilmElement) {
    if (element.unreadable-- > 0) throw new DOMException('Invalid source state');
    this.timestamp = element.shown * 1e6;
  }
  close(): void {}
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('VideoFrame', Frame);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const film = asset({ id: 'film', clock: { played: 0, read: 0 } });

describe('whether the window can play a film as it is', () => {
  it.each<[string, Partial<FilmElement>, boolean, number]>([
    ['it jumps', {}, true, 100],
    ['it can’t be read', { event: 'error' }, false, 100],
    ['it says nothing', { event: 'stalled' }, false, 15_500],
    ['it has no picture', { videoWidth: 0 }, false, 100],
    ['its picture comes a moment late', { unreadable: 2 }, true, 200],
    ['its pictures can’t be drawn', { unreadable: Number.POSITIVE_INFINITY }, false, 15_500],
    ['its sound isn’t decoded', { webkitAudioDecodedByteCount: 0 }, false, 100],
    ['it seems endless', { duration: Number.POSITIVE_INFINITY }, false, 100],
    ['it seems half as long', { duration: 5 }, false, 100],
    ['it hangs at a jump', { jumps: 1 }, false, 16_000],
    ['it jumps slowly on a busy computer', { takes: 60_000, decodes: 60 }, true, 121_000],
    ['it has one key frame, and decodes everything for a jump', { takes: 60_000, decodes: 9000 }, false, 8500],
    ['it lands elsewhere', { late: 1 }, false, 100],
  ])('%s', async (_, given, answer, limit) => {
    const element = Object.assign(new FilmElement(), given);
    vi.stubGlobal('document', { createElement: () => element });
    const plays = canPlay(film);
    await vi.advanceTimersByTimeAsync(limit);
    expect(element.released).toBe(true);
    expect(await plays).toBe(answer);
    expect(vi.getTimerCount()).toBe(0);
  });
});

it('films are tried one after another, and don’t wait for one that hangs', async () => {
  const start = performance.now();
  const begun: number[] = [];
  vi.stubGlobal('document', {
    createElement: () => {
      // The first one hangs, the others take their time.
      const given = begun.length === 0 ? { jumps: 0 } : { takes: 3000, decodes: 60 };
      begun.push(Math.round((performance.now() - start) / 1000));
      return Object.assign(new FilmElement(), given);
    },
  });
  const films = Promise.all([film, film, film].map(canPlay));
  await vi.advanceTimersByTimeAsync(16_000);
  expect(await films).toEqual([false, true, true]);
  expect(begun).toEqual([0, 2, 8]);
});

it('a film that can’t be played gets a copy, with its own pictures where they will do', async () => {
  /** What plays, of the film and its copies. */
  let good = '';
  vi.stubGlobal('document', {
    createElement: () => {
      const element = new FilmElement();
      return Object.defineProperty(element, 'src', {
        set: (url: string) =>
          setTimeout(() => element.dispatchEvent(new Event(url.includes(good) ? 'loadeddata' : 'error'))),
      });
    },
  });
  host.makeProxy = async (_, way) => `/copies/${way}`;
  const late = { ...film, clock: { played: 5, read: 0.02 } };
  const copyOf = async (playable: string) => {
    good = playable;
    const answer = playableAsset(late);
    await vi.advanceTimersByTimeAsync(200);
    return answer;
  };
  const copied = (way: string, own: number | null) => {
    return { ...late, proxyPath: `/copies/${way}`, clock: { played: 0.02, read: 0.02, own } };
  };
  expect(await copyOf('copies')).toEqual(copied('kept', null));
  // A film is made from the file itself then, if that can be read.
  expect(await copyOf('encoded')).toEqual(copied('encoded', 5));
  expect(await copyOf('nothing')).toBeNull();
});

it('a damaged film is as long as what could be copied of it', async () => {
  vi.stubGlobal('document', { createElement: () => Object.assign(new FilmElement(), { duration: 4 }) });
  host.makeProxy = async (_, way) => `/copies/${way}`;
  host.probe = async (path) => asset({ id: 'copy', path, duration: 4 });
  const answer = playableAsset(film);
  await vi.advanceTimersByTimeAsync(500);
  expect(await answer).toMatchObject({ id: 'film', path: film.path, proxyPath: '/copies/encoded', duration: 4 });
});
