import '#window/state/testing.ts';
import { beforeEach, expect, it } from 'vitest';
import { type Clip, newClip } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { texts } from '#window/i18n/index.ts';
import { get, set } from '#window/state/store.ts';
import { CARDS_BY_KIND, type CardId, INSPECTOR_CARDS, openCard, pickCard } from './cards.ts';

const video = newClip({ kind: 'video', name: 'v', trackId: 't', start: 0, duration: 4 });
const text = newClip({ kind: 'text', name: 't', trackId: 't', start: 0, duration: 4 });

beforeEach(() => set({ inspectorAll: false, inspectorTab: {}, maskEdit: null, maskDraw: null }));

it('remembers the open card of each kind of clip, and opens the first where a clip has no such card', () => {
  pickCard(video, 'cutout');
  pickCard(text, 'all');
  expect(openCard(get(), video, CARDS_BY_KIND.video)).toBe('cutout');
  expect(openCard(get(), video, ['basic', 'sound'])).toBe('basic');
  expect(openCard(get(), text, CARDS_BY_KIND.text)).toBe('all');
});

it('ends mask editing when another card is opened, not when all are', () => {
  set({ maskDraw: 'm' });
  pickCard(video, 'all');
  pickCard(video, 'mask');
  expect(get().maskDraw).toBe('m');
  pickCard(video, 'basic');
  expect(get().maskDraw).toBeNull();
});

it.each<[CardId, Partial<Clip>, string]>([
  ['sound', { volume: 1.25 }, '125%'],
  ['sound', { volume: 1.25, muted: true }, 'Mute'],
  ['speed', { speed: 0.5 }, '0.5x'],
  ['speed', { ramp: [{ x: 0, v: 2 }] }, 'Ramp'],
  ['motion', {}, 'None'],
  ['motion', { keys: { x: [{ t: 0, v: 0, ease: 'linear' }] }, anim: { in: { id: 'fade', duration: 1 } } }, 'in + keys'],
  ['write', { kind: 'text', text: { ...DEFAULT_TEXT, content: 'Short enough' } }, 'Short enough'],
  ['write', { kind: 'text', text: { ...DEFAULT_TEXT, content: 'كل كلمة بتظهر لوحدها' } }, 'كل كلمة بتظهر…'],
])('the shut %s card of %j says %s', (card, patch, summary) => {
  expect(INSPECTOR_CARDS[card].summary({ ...video, ...patch }, texts('en'))).toBe(summary);
});
