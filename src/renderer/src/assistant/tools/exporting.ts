/** Making the film. */

import { clamp } from '#shared/numbers.ts';
import { projectDuration } from '#shared/project.ts';
import { runExport } from '#window/jobs/export.ts';
import { ENDINGS, planExport, shortSide } from '#window/jobs/exportPlan.ts';
import { type Args, fail, has, project, seconds, type Tools } from '../tool.ts';

const CLEAR = ['prores4444', 'png'] as const;

/** How much smaller or larger than the project a film can be. */
const SCALE = { least: 0.1, most: 4 };

function rangeOf(args: Args, duration: number) {
  const [start, end] = [seconds(args.start), seconds(args.end)];
  if (start === undefined && end === undefined) return null;
  const range = { start: start ?? 0, end: Math.min(duration, end ?? duration) };
  return range.end > range.start ? range : fail('end must be after start');
}

export const EXPORTING: Tools = {
  async export_video(args, call) {
    const { path, format, height: wanted } = args;
    if (typeof path !== 'string' || !path.startsWith('/')) fail('path must be an absolute path');
    const film = project();
    const duration = projectDuration(film);
    if (!duration) fail('the timeline is empty');
    const range = rangeOf(args, duration);

    const short = shortSide(film);
    const size = has(wanted) ? clamp(wanted, short * SCALE.least, short * SCALE.most) : short;
    const clearCodec = CLEAR.find((codec) => codec === format);
    const clear = { clear: clearCodec !== undefined, clearCodec: clearCodec ?? 'png' };
    const choices = { ...clear, codec: format === 'hevc' ? format : 'h264', size, fps: film.fps } as const;
    const { codec, width, height, bitrate } = planExport(film, { ...choices, quality: 'high' }, duration);

    const outPath = path.toLowerCase().endsWith(ENDINGS[codec]) ? path : path + ENDINGS[codec];
    const settings = { outPath, width, height, fps: film.fps, codec, bitrate, range, keepOthers: true };
    const done = await call.wait(runExport(film, settings, () => {}, { cancelled: false }));
    if (!done.ok) fail(`export failed: ${done.error}`);
    return { result: { path: done.outPath, width, height }, line: `exported ${done.outPath}` };
  },
};
