/** Calls tools with whatever a model could write: right, wrong, missing and hostile arguments. */

import '#window/state/testing.ts';
import { expect, test, vi } from 'vitest';
import type { Schema } from '#shared/assistant/schema.ts';
import { aiTool } from '#shared/assistant/tools.ts';
import { isSame } from '#shared/isSame.ts';
import type { Project } from '#shared/project.ts';
import { readProject } from '#shared/projectFile.ts';
import { soundLevels } from '#shared/speech/testing.ts';
import { faultsIn } from '#shared/testFaults.ts';
import { PLAIN_TEXT } from '#shared/text/templates.ts';
import { pick, random, startRandomRun } from '#window/state/anyAction.ts';
import { measureLayersBy } from '#window/state/layers/frameChange.ts';
import { get, redo, undo, useTpl } from '#window/state/store.ts';
import { asset, host } from '#window/state/testing.ts';
import { runTool } from './runTool.ts';
import { ToolError } from './tool.ts';
import { CATALOGUE_TOOLS } from './tools/catalogue.ts';
import { CLIP_TOOLS } from './tools/clips.ts';
import { FORMAT_TOOLS } from './tools/format.ts';
import { LAYOUT_TOOLS } from './tools/layouts.ts';
import { MEDIA_TOOLS } from './tools/media.ts';
import { MOTION_TOOLS } from './tools/motion.ts';
import { NODE_TOOLS } from './tools/nodes.ts';
import { PIECE_TOOLS } from './tools/pieces.ts';
import { SOUND_TOOLS } from './tools/sound.ts';
import { SPEECH_TOOLS } from './tools/speech.ts';
import { SUBJECT_TOOLS } from './tools/subject.ts';
import { TEXT_TOOLS } from './tools/text.ts';
import { TIMELINE_TOOLS } from './tools/timeline.ts';
import { TRACKING_TOOLS } from './tools/tracking.ts';

vi.mock('#window/engine/fonts.ts', () => ({
  SCRIPT_FONTS: ['Lobster'],
  installed: () => true,
  heroFontFor: () => '',
  defaultCaptionFont: () => 'Cairo',
}));
const levels = soundLevels(1, 1, 1, 1, 1, 5);
vi.mock('#window/engine/loaded/levels.ts', () => ({ loadLevels: async () => levels }));
vi.mock('#window/state/media/playableAsset.ts', () => ({ playableAsset: async (item: unknown) => item }));
vi.mock('#window/engine/loaded/makeLutInWorker.ts', () => ({ makeLutInWorker: async () => null }));

useTpl.setState({ mine: [{ ...PLAIN_TEXT, id: 'mine' }] });
measureLayersBy(({ width }) => ({ width: width / 2, height: 150 }));
const words = ['One', 'um', 'two.'].map((text, i) => ({ text, t: 2 * i, end: 2 * i + 0.9, p: 1 }));
host.makeWords = async () => ({ ok: true, speech: { language: 'en', words } });
host.makeBeats = async () => ({ bpm: 60, times: [1, 2, 3], strong: [2] });
host.matteSkin = async () => ({ hue: 20, hueSpread: 10, satLow: 0.2, satHigh: 0.6, lumLow: 0.2, lumHigh: 0.9 });
host.trackStart = async () => Promise.reject(new Error('nothing-there'));
host.fileExists = async () => true;
host.writeSfx = async (name) => `/sfx/${name}`;
host.probe = async (path) => asset({ id: path, path, kind: path.endsWith('.wav') ? 'audio' : 'video' });

const { undo: _, redo: __, ...timeline } = TIMELINE_TOOLS;
const NAMES = Object.keys({
  ...timeline,
  ...CLIP_TOOLS,
  ...MEDIA_TOOLS,
  ...NODE_TOOLS,
  ...TEXT_TOOLS,
  ...CATALOGUE_TOOLS,
  ...FORMAT_TOOLS,
  ...LAYOUT_TOOLS,
  ...MOTION_TOOLS,
  ...PIECE_TOOLS,
  ...SPEECH_TOOLS,
  ...SOUND_TOOLS,
  ...SUBJECT_TOOLS,
  ...TRACKING_TOOLS,
});
const HOSTILE = [null, '', '__proto__', 'constructor', { toString: 1 }, [], [null], -1, 1e300, Number.NaN, true, '5'];
const WORDS = ['auto', '#ff8800', 'teal-orange', 'One two', '/media/film.mp4', '__proto__'];

const LISTED = new Map([
  ['template', ['mine']],
  ['name', ['heart']],
  ['kind', ['counter', 'chart', 'bg', 'wave']],
  ['style', ['neon', 'frosted', 'ring', 'waves', '']],
  ['motion', ['kenBurns', 'shakeHit']],
  ['in', ['typewriter', 'fade', 'none']],
  ['sound', ['pop-bubble']],
]);

/** What there is of the kind that an argument of that name takes. */
function known(name: string): string[] {
  const { clips, assets, tracks } = get().project;
  if (name.startsWith('media')) return Object.keys(assets);
  if (name === 'track_id') return tracks.map(({ id }) => id);
  if (['node', 'after', 'other', 'selection_from'].includes(name))
    return ['main', ...Object.values(clips).flatMap(({ color }) => color?.layers?.map(({ id }) => id) ?? [])];
  return /^clip|^video_id$|^target$|^from$|^to$/.test(name)
    ? [...Object.keys(clips), 'video']
    : (LISTED.get(name) ?? WORDS);
}

function anyOf(name: string, schema: Schema): unknown {
  if (random() < 0.04) return pick(HOSTILE);
  if ('anyOf' in schema) return anyOf(name, pick(schema.anyOf));
  if ('enum' in schema && schema.enum) return pick(schema.enum);
  if (schema.type === 'array') return Array.from({ length: pick([1, 1, 2, 3, 8]) }, () => anyOf(name, schema.items));
  if (schema.type === 'object') return argsOf(schema.properties, 0.95);
  if (schema.type === 'boolean') return random() < 0.5;
  const types: readonly string[] = [schema.type].flat();
  return types.includes('number') ? Math.round(random() * 1000) / pick([50, 500, -500]) : pick(known(name));
}

function argsOf(properties: Readonly<Record<string, Schema>>, share: number): Record<string, unknown> {
  const given = Object.entries(properties).filter(() => random() < share);
  return Object.fromEntries(given.map(([name, schema]) => [name, anyOf(name, schema)]));
}

/** What is seen and heard of a clip at any time. */
const ASPECTS = ['transform', 'trackId', 'volume', 'muted', 'color', 'disabled'] as const;

/** The clips that look or sound otherwise after a call that neither names them nor tells of them. */
function changedUntold(film: Project, now: Project, told: string): string[] {
  if (film.width !== now.width || film.height !== now.height) return [];
  return Object.values(film.clips).flatMap((clip) => {
    const { id } = clip;
    const after = now.clips[id];
    return !after || told.includes(id)
      ? []
      : ASPECTS.filter((one) => !isSame(clip[one], after[one])).map((one) => `${id} ${one}`);
  });
}

test('every call ends in an answer or in words to act on, as one step at most, tells what it changed, and leaves no fault', async () => {
  const answered = new Set<string>();
  for (let round = 0; round < 60; round++) {
    startRandomRun(round);
    for (let step = 0; step < 60; step++) {
      // Every other call goes to a tool that hasn't answered yet, however many there are.
      const silent = NAMES.filter((name) => !answered.has(name));
      const name = pick(step % 2 && silent.length ? silent : NAMES);
      const { properties = {}, required = [] } = aiTool(name)!;
      const needed = Object.fromEntries(required.map((field) => [field, anyOf(field, properties[field]!)]));
      const args = { ...argsOf(properties, 0.2), ...(random() < 0.95 && needed) };
      const call = `${name} ${JSON.stringify(args)}`;
      const { past: stepsBefore, project: film } = get();
      const outcome = await runTool(name, args).catch((error) => error);
      const told = call + JSON.stringify(outcome.result);
      if (!(outcome instanceof Error)) answered.add(name);
      else expect(outcome, `${call}\n${outcome.stack}`).toBeInstanceOf(ToolError);
      expect(get().past.length - stepsBefore.length, call).toBeLessThanOrEqual(1);
      expect(changedUntold(film, get().project, told), told).toEqual([]);
      expect(faultsIn(get().project), call).toEqual([]);
    }
    const { past, project: end } = get();
    expect(readProject(JSON.parse(JSON.stringify(end))).leftOut).toEqual([]);
    for (const _ of past) undo();
    for (const _ of past) redo();
    expect(get().project).toBe(end);
  }
  expect([...answered].sort()).toEqual(NAMES.toSorted());
});
