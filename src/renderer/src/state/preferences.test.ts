import './testing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_BRUSH } from '#shared/layers/drawing.ts';
import { handles } from '#shared/motion/easing.ts';
import { list, text } from '#shared/shape.ts';
import { get, set } from './core.ts';
import { FIELDS } from './fields/index.ts';
import { keepPreferences } from './preferences.ts';
import { loadWork, storedWork } from './storage.ts';
import { host } from './testing.ts';

const stored = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, text: string) => stored.set(key, text),
});

beforeEach(async () => {
  set(FIELDS);
  await loadWork();
  stored.clear();
});

test('what was kept is there at the next start, as far as it can be used', () => {
  const curve = { id: 'c', name: 'Soft', bez: handles(0.3, 0, 0.7, 1) };
  const kept = {
    lang: 'en',
    keyRows: '1',
    meter: '0',
    safeGuide: 'nowhere',
    safeMirror: 'perhaps',
    lutFavs: '["a", 5, "b"]',
    sfxFavs: 'no list',
    brush: '{ "color": "#ff0000", "size": "large" }',
    myCurves: JSON.stringify([curve, { ...curve, bez: [[0, 1]] }, null]),
    mySounds: '[{ "path": "/a.wav", "kind": "hit" }, { "path": "/b.wav", "kind": "moo" }]',
    // Earlier versions drew this one with a shadow in any case.
    captionPresets: '[{ "id": "p", "template": "blur", "size": 0.1, "shadow": false }]',
  };
  for (const [key, text] of Object.entries(kept)) stored.set(`zaverel.${key}`, text);
  keepPreferences();
  expect(get()).toMatchObject({
    ...{ lang: 'en', keyRows: true, keyGraph: false, meterShown: false, safeGuide: 'off', safeMirror: false },
    lutFavs: ['a', 'b'],
    sfxFavs: [],
    brush: { ...DEFAULT_BRUSH, color: '#ff0000' },
    myCurves: [curve],
    mySounds: [{ path: '/a.wav', name: '', kind: 'hit' }],
    captionPresets: [{ id: 'p', shadow: true, shadowAsSet: true }],
  });
});

test('a change is kept at once, and nothing else is written', () => {
  keepPreferences();
  set({ keyGraph: true, safeGuide: 'reels', lutFavs: ['a'], playhead: 3 });
  expect(Object.fromEntries(stored)).toEqual({
    'zaverel.keyGraph': '1',
    'zaverel.safeGuide': 'reels',
    'zaverel.lutFavs': '["a"]',
  });
});

test('the user’s work comes back when the storage has lost it, and only then', async () => {
  const files: Record<string, string> = {};
  host.readData = async (name) => files[name] ?? null;
  host.writeData = async (name, text) => {
    files[name] = text;
  };
  const kept = storedWork<string[]>('curves', list(text));
  const others = storedWork<string[]>('looks', list(text));
  kept.write(['first']);
  const before = new Map(stored);
  kept.write(['second']);
  others.write(['look']);
  // As after a disk that was full for a while.
  stored.clear();
  for (const [key, value] of before) stored.set(key, value);
  vi.resetModules();
  const next = await import('./storage.ts');
  await next.loadWork();
  expect([kept.read(), others.read()]).toEqual([['second'], ['look']]);

  stored.set('curves', '["newer"]');
  vi.resetModules();
  await (await import('./storage.ts')).loadWork();
  expect(kept.read()).toEqual(['newer']);
});
