import '#window/state/testing.ts';
import { afterEach, expect, it, vi } from 'vitest';
import { host } from '#window/state/testing.ts';
import { playSound, stopSound, useCurrent } from './player.ts';

/** The files that play. */
const playing = new Map<string, EventTarget>();

const nameIn = (url: string) => url.replace(/^.*\/|\?.*$/g, '');

vi.stubGlobal('document', {
  createElement: () =>
    Object.assign(new EventTarget(), {
      src: '',
      async play(this: EventTarget & { src: string }) {
        if (this.src.includes('broken')) throw new Error('unplayable');
        playing.set(nameIn(this.src), this);
      },
      pause(this: { src: string }) {
        playing.delete(nameIn(this.src));
      },
    }),
});

afterEach(stopSound);

const settled = () => new Promise((resolve) => setTimeout(resolve));
const heard = () => [useCurrent.getState(), ...playing.keys()];

it('plays one sound at a time, until it ends or is pressed again', async () => {
  playSound('a', { path: '/a.wav' });
  playSound('b', { path: '/b.wav' });
  await settled();
  expect(heard()).toEqual(['b', 'b.wav']);
  playSound('b', { path: '/b.wav' });
  expect(heard()).toEqual([null]);

  playSound('a', { path: '/a.wav' });
  await settled();
  playing.get('a.wav')!.dispatchEvent(new Event('ended'));
  await settled();
  expect(useCurrent.getState()).toBeNull();
  playSound('c', { path: '/broken.wav' });
  expect(useCurrent.getState()).toBe('c');
  await settled();
  expect(useCurrent.getState()).toBeNull();
});

it('doesn’t play a sound whose file is found only after another was chosen', async () => {
  let find = (_: string) => {};
  host.sfxPackDir = () =>
    new Promise((resolve) => {
      find = resolve;
    });
  playSound('v-ui-switch38', { id: 'v-ui-switch38' });
  playSound('a', { path: '/a.wav' });
  find('/pack');
  await settled();
  expect(heard()).toEqual(['a', 'a.wav']);
});
