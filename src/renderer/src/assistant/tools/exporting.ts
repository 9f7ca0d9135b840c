/** Exporting the film. `../film.ts` answers calls that are repeated. */

import type { ExportProblem } from '#shared/exportFailure.ts';
import { shorterSide } from '#shared/geometry.ts';
import { clamp } from '#shared/numbers.ts';
import { type Project, projectDuration } from '#shared/project.ts';
import { type ExportProgress, type ExportSettings, runExport } from '#window/jobs/export.ts';
import { missingFiles } from '#window/jobs/exportChecks.ts';
import { ENDINGS, planExport } from '#window/jobs/exportPlan.ts';
import { placeNewFollowers } from '#window/jobs/tracking/follow.ts';
import { isHelperBusy } from '#window/jobs/tracking/helperJobs.ts';
import { checkFiles } from '#window/state/store.ts';
import { blackIn } from '../describe.ts';
import { filmFor, useFilm } from '../film.ts';
import { type Args, asSeconds, asText, entry, fail, has, noneAsNull, project, type Tools, waitWhile } from '../tool.ts';

const CLEAR = ['prores4444', 'png'] as const;
const FORMATS: readonly unknown[] = ['mp4', 'h264', 'hevc', ...CLEAR];

/** How much smaller or larger than the project a film can be. */
const SIZE_LIMITS = { least: 0.1, most: 4 };

function rangeOf(args: Args, duration: number) {
  const [start, end] = [asSeconds(args.start), asSeconds(args.end)];
  if (start === undefined && end === undefined) return null;
  const range = { start: start ?? 0, end: Math.min(duration, end ?? duration) };
  return range.end > range.start ? range : fail('end must be after start');
}

/** What a model is told beside the name of a failure that doesn't explain itself. */
const ADVICE: Partial<Record<ExportProblem | 'cancelled', string>> = {
  busy: 'the person is exporting a film; call again once it is done',
  cancelled: 'the person has stopped it',
  'matte-not-ready': 'a cut-out could not be made; take it off, or delete the clip',
  'track-not-ready': 'what a clip follows could not be tracked; let it follow nothing, or delete the clip',
  'cloud-not-ready': 'a file from a link is still coming down; call again in a minute',
};

function failExport(error: string, files?: readonly string[]): never {
  const names = files ? ` (${files.join(', ')})` : '';
  const advice = entry(ADVICE, error);
  return fail(`export failed: ${error}${names}${advice ? `: ${advice}` : ''}`);
}

function settingsFor(film: Project, path: string, args: Args): ExportSettings {
  const duration = projectDuration(film) || fail('the timeline is empty');
  const { height: wanted } = args;
  const format = noneAsNull(args.format) || 'mp4';
  if (!FORMATS.includes(format)) fail(`no format ${asText(format)}; there are ${FORMATS.join(', ')}`);
  const short = shorterSide(film);
  const size = has(wanted) ? clamp(wanted, short * SIZE_LIMITS.least, short * SIZE_LIMITS.most) : short;
  const clearCodec = CLEAR.find((codec) => codec === format);
  const clear = { clear: clearCodec !== undefined, clearCodec: clearCodec ?? 'png' };
  const choices = { ...clear, codec: format === 'hevc' ? format : 'h264', size, fps: film.fps } as const;
  const { codec, width, height, bitrate } = planExport(film, { ...choices, quality: 'high' }, duration);
  const outPath = path.toLowerCase().endsWith(ENDINGS[codec]) ? path : path + ENDINGS[codec];
  const range = rangeOf(args, duration);
  return { outPath, width, height, fps: film.fps, codec, bitrate, range, keepOthers: true };
}

async function exportFilm(film: Project, settings: ExportSettings, stop: AbortSignal): Promise<string> {
  if (stop.aborted) failExport('cancelled');
  const control = { cancelled: false };
  stop.addEventListener('abort', () => {
    control.cancelled = true;
  });
  const report = ({ frame, total, cleaning }: ExportProgress) =>
    useFilm.setState({ done: cleaning ?? frame / total, isCleaning: cleaning !== undefined });
  const done = await runExport(film, settings, report, control);
  if (done.ok) return done.outPath;
  return failExport(done.error, 'names' in done ? done.names : undefined);
}

export const EXPORT_TOOLS = {
  async export_video(args, call) {
    const { path, format } = args;
    if (typeof path !== 'string' || !path.startsWith('/')) fail('path must be an absolute path');
    // The file would be called ".mp4", and files whose names begin with a dot are hidden.
    if (path.endsWith('/') && format !== 'png') fail('path is a folder: add a name for the film');
    // Refuses what can't be made before it waits for anything.
    settingsFor(project(), path, args);
    return filmFor(args, call, async (making) => {
      const { signal } = making.stop;
      // Files change while the user is in another application, too.
      await call.wait(checkFiles());
      // The film needs the cut-outs and tracks that other tools have only started.
      await call.wait(waitWhile((state) => isHelperBusy(state) && !signal.aborted));
      await call.wait(placeNewFollowers());
      // This project is exported, whichever is opened meanwhile.
      const film = project();
      making.film = film;
      const settings = settingsFor(film, path, args);
      const { width, height } = settings;
      const written = await exportFilm(film, settings, signal);
      const missing = missingFiles(film, settings.range ?? null);
      const lacking = missing.length > 0 && { made_without_files: missing };
      const result = { path: written, width, height, ...lacking, ...(!settings.range && blackIn(film)) };
      return { result, line: `exported ${written}` };
    });
  },
} satisfies Tools;
