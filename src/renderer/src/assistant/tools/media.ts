/** The project's files: importing them, putting them on the timeline, and listening to what is said in them. */

import { LONGEST } from '#shared/shape.ts';
import { clipEnd } from '#shared/tracks.ts';
import { heardWords } from '#window/jobs/heardWords.ts';
import { addAssetClip, captionSources, importPaths } from '#window/state/store.ts';
import {
  type Args,
  clipOf,
  entry,
  expectUnlocked,
  fail,
  has,
  mediaPath,
  numOr,
  project,
  r2,
  said,
  seconds,
  type Tools,
  textsOf,
} from '../tool.ts';

/** The part of a file that was asked for, as far as the file goes. */
function partOf({ from, to }: Args, duration: number): { from: number; to: number } | undefined {
  if (!has(from) && !has(to)) return undefined;
  const end = duration || LONGEST;
  const part = { from: Math.max(0, numOr(from, 0)), to: Math.min(end, numOr(to, end)) };
  return part.to > part.from ? part : fail('to must be after from');
}

export const MEDIA: Tools = {
  list_media: () => ({
    result: Object.values(project().assets).map(
      ({ id, name, kind, duration, width, height, missing = false, path }) => ({
        id,
        name,
        kind,
        duration: r2(duration),
        width,
        height,
        missing,
        path,
      }),
    ),
    line: 'read the media',
  }),

  async import_media(args, call) {
    const paths = textsOf(args.paths).map(mediaPath);
    if (!paths.length) fail('paths is empty');
    const ids = await call.wait(importPaths(paths));
    return { result: { media_ids: ids }, line: `imported ${ids.length} file(s)` };
  },

  add_media_clip(args, call) {
    const asset = entry(project().assets, args.media_id) ?? fail(`no media with id ${said(args.media_id)}`);
    const part = partOf(args, asset.duration);
    const time = seconds(args.time);
    const newTrack = (['top', 'bottom'] as const).find((end) => end === args.new_track);
    const trackId = typeof args.track_id === 'string' ? args.track_id : undefined;
    if (trackId !== undefined) expectUnlocked(trackId);
    const id = call.change(() =>
      addAssetClip(asset.id, {
        ...(time !== undefined && { time }),
        ...(trackId !== undefined && { trackId }),
        ...(newTrack && { newTrack }),
        ...(args.insert === true && { insert: true }),
        ...(part && { part }),
      }),
    );
    if (id === null) fail('the file could not be put on the timeline');
    const clip = clipOf(id);
    const start = r2(clip.start);
    return {
      result: { clip_id: id, start, end: r2(clipEnd(clip)), track: clip.trackId },
      line: `put ${asset.name} on the timeline at ${start} s`,
    };
  },

  async get_speech({ lang, media_ids }, call) {
    const language = lang === 'en' || lang === 'auto' ? lang : 'ar';
    const heard = captionSources(project()).map(({ asset }) => asset.id);
    const ids = Array.isArray(media_ids) ? heard.filter((id) => media_ids.includes(id)) : heard;
    if (!ids.length) fail('no talking video or sound on the timeline');
    const { words, problem } = await call.wait(heardWords(ids, language));
    return {
      result: {
        words: words.map(({ text, start, end, joint }) => ({
          text,
          start: r2(start),
          end: r2(end),
          ...(joint && { after_cut: true }),
        })),
        problem,
      },
      line: `listened: ${words.length} words`,
    };
  },
};
