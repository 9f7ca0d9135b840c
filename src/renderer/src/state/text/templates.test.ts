import '../testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { PLAIN_TEXT } from '#shared/text/templates.ts';
import * as store from '../store.ts';

const { useTpl } = store;
const own = (id: string) => ({ ...PLAIN_TEXT, id, fonts: ['system-ui'] });

beforeEach(() => useTpl.setState(useTpl.getInitialState(), true));

test('remembers the last twelve used, and forgets a template everywhere', () => {
  for (let i = 0; i < 13; i++) store.used(`t${i}`);
  store.used('t5');
  expect(useTpl.getState().recent).toEqual(['t5', 't12', 't11', 't10', 't9', 't8', 't7', 't6', 't4', 't3', 't2', 't1']);
  useTpl.setState({ mine: [own('t5'), own('a')] });
  for (const id of ['a', 't5', 'b', 'a']) store.toggleTplFav(id);
  expect(useTpl.getState().favs).toEqual(['t5', 'b']);
  store.removeMyTemplate('t5');
  const { mine, favs, recent } = useTpl.getState();
  expect([mine.map(({ id }) => id), favs, recent[0]]).toEqual([['a'], ['b'], 't12']);
});

test('of what was kept, only what is damaged is lost', () => {
  const kept = new Map([
    [
      'zaverel.textTplMine',
      JSON.stringify([null, { ...own('good'), look: { color: '#ffffff', glow: null } }, { id: 'x' }]),
    ],
    ['zaverel.textTplFavs', '{"a"'],
    ['zaverel.textTplWords', '" two  words "'],
  ]);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => kept.set(key, text),
  });
  const before = kept.get('zaverel.textTplMine');
  store.keepTemplates();
  const { mine, favs, words } = useTpl.getState();
  expect(mine).toEqual([{ ...own('good'), look: { color: '#ffffff' } }]);
  expect([favs, words, store.wordsFor(mine[0]!, 'en')]).toEqual([[], ' two  words ', 'two  words']);
  store.toggleTplFav('good');
  expect(kept.get('zaverel.textTplFavs')).toBe('["good"]');
  store.removeMyTemplate('good');
  expect(kept.get('zaverel.textTplMine')).toBe('[]');
  expect(kept.get('zaverel.textTplMine.damaged')).toBe(before);
  vi.unstubAllGlobals();
});
