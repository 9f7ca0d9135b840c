import { expect, it } from 'vitest';
import { createProject } from '#shared/project.ts';
import { type ExportChoices, planExport, sizesFor, suggestedName } from './exportPlan.ts';

const REEL = { width: 1080, height: 1920 };
const CHOICES: ExportChoices = {
  marked: true,
  size: 1080,
  fps: 30,
  codec: 'h264',
  clear: false,
  clearCodec: 'prores4444',
  quality: 'high',
  loudness: 'off',
};

it('offers the usual sizes and the project’s own', () => {
  expect(sizesFor(REEL)).toEqual([2160, 1440, 1080, 720, 480]);
  expect(sizesFor({ width: 1000, height: 1400 })).toEqual([2160, 1440, 1080, 1000, 720, 480]);
});

it.each([
  [{ width: 1920, height: 1080 }, 720, 1280, 720],
  [{ width: 1080, height: 1350 }, 480, 480, 600],
  [{ width: 1001, height: 1501 }, 1001, 1002, 1502],
])('keeps the shape of %j at %d, with even sides', (project, size, width, height) => {
  expect(planExport(project, { ...CHOICES, size }, 1)).toMatchObject({ width, height });
});

it.each<[Partial<ExportChoices>, string, number, number]>([
  [{}, 'h264', 9953, 77],
  [{ codec: 'hevc' }, 'hevc', 6470, 50],
  [{ quality: 'medium' }, 'h264', 6221, 49],
  [{ quality: 'low' }, 'h264', 3732, 30],
  [{ clear: true }, 'prores4444', 9953, 2473],
  [{ clear: true, clearCodec: 'png' }, 'png', 9953, 933],
])('a minute with %j is %s at %d kbit/s and takes about %d MB', (choice, codec, bitrate, megabytes) => {
  const plan = planExport(REEL, { ...CHOICES, ...choice }, 60);
  expect({ ...plan, megabytes: Math.round(plan.megabytes) }).toMatchObject({ codec, bitrate, megabytes });
});

it('suggests a name that says which sequence it is and that every system takes', () => {
  const project = createProject('Trip 1/2');
  expect(suggestedName(project, 'prores4444')).toBe('Trip 1-2.mov');
  const other = { ...project, name: '', seqName: 'Intro', seqOrder: [project.seqId, 'b'] };
  const sequences = { b: { ...project, id: 'b', name: 'Outro' } };
  expect(suggestedName({ ...other, sequences }, 'h264')).toBe('Qirvane - Intro.mp4');
});
