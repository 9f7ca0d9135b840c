/** What the assistant's tools do with pictures and files, and so only in the whole program. */

import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { startProgram } from './program.ts';

const shot = (name: string, color: string) =>
  makeMedia(
    name,
    ...lavfiInput(`color=${color}:s=320x180:r=30:d=2,drawbox=w=160:c=0x202020:t=fill`),
    '-pix_fmt',
    'yuv420p',
  );

it('looks at pictures, matches them, and exports without touching what others wrote', async () => {
  const files = [shot('warm.mp4', '0xc08040'), shot('cold.mp4', '0x4080c0')];
  const diary = 'Dear diary\n'.repeat(60);
  const notes = join(mediaFolder, 'notes.mp4');
  writeFileSync(notes, diary);

  const { page } = await startProgram();
  type Answer = { result: Record<string, unknown>; images?: { data: string }[] };
  const call = (name: string, args: Record<string, unknown>): Promise<Answer> =>
    page.evaluate(([name, args]) => __zaverel.runTool(name, args) as Promise<Answer>, [name, args] as const);
  const steps = () => page.evaluate(() => __zaverel.get().past.length);

  const { result } = await call('import_media', { paths: [...files, notes] });
  expect(result.media_ids).toHaveLength(2);
  const clips: unknown[] = [];
  for (const media_id of result.media_ids as string[])
    clips.push((await call('add_media_clip', { media_id })).result.clip_id);
  const [from_clip, target] = clips;

  const before = await call('look_at', { what: 'viewer', time: 3 });
  expect(before.result).toMatchObject({ at: 3, width: 320, height: 180 });
  const { result: match } = await call('match_reference', { target, from_clip });
  expect(Number.parseFloat(String(match.after))).toBeLessThan(
    Number.parseFloat(String(match.away_from_reference_before)),
  );
  expect(await steps()).toBe(3);
  const after = await call('look_at', { what: 'viewer' });
  expect(after.images![0]!.data).not.toBe(before.images![0]!.data);
  await expect(call('look_at', { what: 'file', path: notes })).rejects.toThrow('that video cannot be opened here');
  await page.evaluate(() => __zaverel.set({ assistantSees: false }));
  await expect(call('look_at', { what: 'viewer' })).rejects.toThrow('the person has switched off');

  const film = { path: notes, height: 90, end: 0.2 };
  const { result: written } = await call('export_video', film);
  expect(written).toEqual({ path: join(mediaFolder, 'notes 2.mp4'), width: 160, height: 90 });
  expect(readFileSync(notes, 'utf8')).toBe(diary);
});
