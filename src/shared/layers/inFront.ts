/**
 * What is seen in front: captions stay in front of pictures that come onto new tracks above them. On a track that was
 * there before, a picture hides them.
 */

import { listClips } from '../motion/clipTime.ts';
import type { Clip, Project, Track } from '../project.ts';
import { mergeSpans } from '../timeline/cutting.ts';
import { sequencesShownBy } from '../timeline/sequences.ts';
import { followsTalk } from '../timeline/talk/talk.ts';
import { overlapsAny } from '../timeline/talk/talkChanges.ts';
import { clipEnd, spanOf, TOUCH, trackClips } from '../timeline/tracks.ts';
import { isFootage, shows } from './kind.ts';
import { isCard } from './reframe.ts';

export function isCaption(clip: Clip): boolean {
  return !!clip.caption || followsTalk(clip);
}

/** Those of the clips that are on screen while some of the others are. */
export function thoseMeeting(clips: readonly Clip[], others: readonly Clip[]): Clip[] {
  const spans = mergeSpans(others.map(spanOf));
  return clips.filter((clip) => overlapsAny(spans, { start: clip.start + TOUCH, end: clipEnd(clip) - TOUCH }));
}

/**
 * Whether a clip hides what lies under it. Logos and small videos have their place beside words; a text behind a person
 * is drawn with that person.
 */
export function hides(clip: Clip): boolean {
  return !!clip.behind || (isFootage(clip) ? !isCard(clip) : shows(clip, 'split') || shows(clip, 'carousel'));
}

/** The open sequence after a step, with its captions in front of the pictures on tracks that are new since `before`. */
export function withCaptionsInFront(now: Project, before: Project): Project {
  const known = now.seqId === before.seqId ? before : before.sequences[now.seqId];
  if (!known || known.tracks === now.tracks) return now;
  const ids = new Set(known.tracks.map(({ id }) => id));
  const made = now.tracks.filter(({ id }) => !ids.has(id));
  const clipsOf = (some: readonly Track[]) => some.flatMap(({ id }) => trackClips(now, id));
  const meets = (clips: readonly Clip[]) => (track: Track) =>
    thoseMeeting(clipsOf([track]).filter(hides), clips).length > 0;

  let { tracks } = now;
  for (const picture of made.toReversed()) {
    const come = clipsOf(made.slice(0, made.indexOf(picture) + 1));
    const nested = sequencesShownBy(now, come).flatMap(({ clips }) => listClips(clips));
    const shown = clipsOf([picture]).filter(hides);
    // What has come with captions of its own hides the others.
    if (!shown.length || [...come, ...nested].some(isCaption)) continue;
    const isOver = meets(shown);
    for (const track of tracks.slice(tracks.indexOf(picture) + 1)) {
      const lines = clipsOf([track]).filter(isCaption);
      if (!lines.length || isOver(track)) continue;
      const above = tracks.slice(0, tracks.indexOf(track));
      // What hid them before still does, unless it would hide the new picture too.
      const hiding = above.slice(above.indexOf(picture) + 1).filter(meets(lines));
      const left = hiding.filter((one) => !isOver(one));
      if (left.length < hiding.length && thoseMeeting(clipsOf(above).filter(isCaption), lines).length) continue;
      const front = [...left, track];
      tracks = tracks.filter((one) => !front.includes(one)).toSpliced(above.indexOf(picture), 0, ...front);
    }
  }
  return tracks === now.tracks ? now : Object.freeze({ ...now, tracks });
}
