import { expect, test } from 'vitest';
import { type Player, playAt, type SyncedPlayer, standAt } from './syncPlayer.ts';

/** An element that plays for as long as `pass` says. Its seeks take `seekTime` seconds. */
class FakeMedia implements Player {
  duration = 100;
  paused = true;
  seeking = false;
  seeks: number[] = [];
  seekTime = 0;
  private rate = 1;
  private at = 0;
  private left = 0;

  get currentTime(): number {
    return this.at;
  }
  set currentTime(at: number) {
    this.at = at;
    this.seeks.push(at);
    this.seeking = this.seekTime > 0;
    this.left = this.seekTime;
  }
  get ended(): boolean {
    return this.at >= this.duration;
  }
  get playbackRate(): number {
    return this.rate;
  }
  set playbackRate(rate: number) {
    if (rate < 0.0625 || rate > 16) throw new DOMException('The provided playback rate is not in the supported range.');
    this.rate = rate;
  }
  async play(): Promise<void> {
    if (this.ended) this.at = 0;
    this.paused = false;
  }
  pause(): void {
    this.paused = true;
  }
  pass(seconds: number): void {
    const seeking = Math.min(seconds, this.left);
    this.left -= seeking;
    this.seeking = this.left > 1e-9;
    if (!this.paused) this.at = Math.min(this.duration, this.at + (seconds - seeking) * this.rate);
    if (this.ended) this.paused = true;
  }
}

function follower(at = 0, playing = false): SyncedPlayer & { el: FakeMedia } {
  const el = new FakeMedia();
  el.currentTime = at;
  el.seeks = [];
  el.paused = !playing;
  return { el, nudging: false, sentAt: Number.NEGATIVE_INFINITY, lead: 0 };
}

test('corrects a small drift by the rate, and a large one by a seek', () => {
  const cases: [at: number, nudging: boolean, rate: number, seeks: number][] = [
    [9.98, false, 1, 0],
    [9.98, true, 1.05, 0],
    [9.9, false, 1.05, 0],
    [10.1, false, 0.95, 0],
    [10.005, true, 1, 0],
    [9.7, true, 1, 1],
  ];
  for (const [at, nudging, rate, seeks] of cases) {
    const media = { ...follower(at, true), nudging };
    playAt(media, 10, 1);
    expect([at, media.el.playbackRate, media.el.seeks.length]).toEqual([at, rate, seeks]);
  }
});

test('a prepared clip starts without a seek, even if its first frame is late', () => {
  const media = follower(10);
  playAt(media, 10.12, 1);
  expect([media.el.paused, media.el.seeks]).toEqual([false, []]);
  for (let clock = 10.12; clock < 14; clock += 1 / 17) {
    playAt(media, clock, 1);
    media.el.pass(1 / 17);
  }
  expect(media.el.seeks).toEqual([]);
  expect(media.el.playbackRate).toBe(1);
});

test('never sets a rate that the element would refuse', () => {
  for (const speed of [0.01, 0.0625, 16, 80]) {
    const media = follower(9.9, true);
    playAt(media, 10, speed);
    playAt(follower(10.1, true), 10, speed);
  }
});

test('an element with slow seeks still catches up with the clock', () => {
  for (const speed of [1, 4]) {
    const media = follower(0, true);
    media.el.seekTime = 0.7;
    let second = 30;
    for (let frame = 0; frame < 60 * 8; frame++, second += speed / 60) {
      playAt(media, second, speed);
      media.el.pass(1 / 60);
    }
    expect(media.el.seeks.length).toBeLessThan(4);
    expect(Math.abs(media.el.currentTime - second)).toBeLessThan(0.04 * speed);
  }
});

test('pauses within the right frame, and at the last one when the file is shorter than the clip', () => {
  const media = follower(3, true);
  standAt(media, 5);
  expect([media.el.paused, media.el.currentTime]).toEqual([true, 5.002]);
  standAt(media, 5);
  expect(media.el.seeks).toHaveLength(1);
  standAt(media, 400);
  expect(media.el.currentTime).toBeCloseTo(99.998, 4);
});

test('a file that is shorter than its clip does not start again', () => {
  const media = follower(99.9, true);
  for (let clock = 99.9; clock < 101; clock += 1 / 60) {
    playAt(media, clock, 1);
    media.el.pass(1 / 60);
    expect(media.el.currentTime).toBeGreaterThan(99.8);
  }
});
