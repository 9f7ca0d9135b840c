/** Puts new clips where a model wants them: their time, length, place in the frame and size. */

import { withClips } from '#shared/motion/clipTime.ts';
import { clamp, snapToFrame } from '#shared/numbers.ts';
import { clipEnd, ensureTrack } from '#shared/timeline/tracks.ts';
import { placeFreely } from '#window/state/layers/makeWay.ts';
import { edit, editClip } from '#window/state/store.ts';
import { type Args, asSeconds, type Call, clipOf, free, goTo, has, r2 } from './tool.ts';

/** Seconds. */
const SHORTEST = 0.1;
/** The limits of the scale that tools set. */
const SCALE_LIMITS = { least: 0.01, most: 20 };

type PlacedClip = { clip_id: string; start: number; end: number };

/** The place of a clip, in the form in which models read it. */
export function clipPlace(id: string): PlacedClip {
  const clip = clipOf(id);
  return { clip_id: id, start: r2(clip.start), end: r2(clipEnd(clip)) };
}

/** Sets the length of a clip. If its track has no room for that, it moves to a new track in front. */
function setLength(id: string, duration: number): void {
  edit((draft) => {
    const length = Math.max(1 / draft.fps, snapToFrame(Math.max(SHORTEST, duration), draft.fps));
    const clip = { ...draft.clips[id]!, duration: length };
    if (free(clip.trackId, clip.start, clipEnd(clip), clip)) clip.trackId = ensureTrack(draft, 'visual', 'top').id;
    draft.clips = withClips(draft.clips, [clip]);
  });
}

/**
 * Makes a clip with `add`, which returns its id, and puts it where the arguments say. What they leave out stays as it
 * was made.
 */
export function addAndPlace(args: Args, call: Call, add: () => string): PlacedClip {
  const { x, y, scale } = args;
  const time = asSeconds(args.time);
  const duration = asSeconds(args.duration);
  const id = call.change(() => {
    goTo(time);
    const made = add();
    if (duration !== undefined) setLength(made, duration);
    editClip(made, ({ transform }) => {
      if (has(x)) transform.x = x;
      if (has(y)) transform.y = y;
      // Large cards are made smaller, so that they fit into the frame.
      if (has(scale)) transform.scale = clamp(scale * transform.scale, SCALE_LIMITS.least, SCALE_LIMITS.most);
    });
    // It had a free height as it was made; by now it can be longer, larger or elsewhere.
    if (!has(y)) edit((draft) => placeFreely(draft, [made]));
    return made;
  });
  return clipPlace(id);
}
