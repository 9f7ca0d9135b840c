/** The open sequence as models read it. */

import { toHex } from '#shared/color/rgb.ts';
import { shows, traitsOf } from '#shared/layers/kind.ts';
import { isActive, playsSound } from '#shared/motion/clipTime.ts';
import { type Clip, type Project, projectDuration } from '#shared/project.ts';
import { blackStretches } from '#shared/timeline/black.ts';
import { clipEnd, lockedTracks, type Span, TOUCH } from '#shared/timeline/tracks.ts';
import { get, settingOf } from '#window/state/store.ts';
import { readableContent } from './pieceWords.ts';
import { r2 } from './tool.ts';

/** What the other fields don't show, and a model has to know before it changes the clip. */
function stateOf({ keys = {}, duck, wordZoom, cutout, lock }: Clip) {
  const animated = Object.keys(keys).filter((path) => keys[path]?.length);
  return {
    ...(animated.length > 0 && { animated }),
    ...(duck && { ducked: true }),
    ...(wordZoom && { zooms_on_words: wordZoom.words.map(({ text }) => text) }),
    ...(cutout && { cut_out: cutout }),
    ...(lock && { held_still: lock.track.startsWith('camera') ? 'camera' : 'face' }),
  };
}

/** A clip's place and size, where they differ from a new clip's. */
function seenPlace(clip: Clip) {
  const [scale, x, y] = ['scale', 'x', 'y'].map((path) => r2(settingOf(clip, path)));
  return { ...(scale !== 1 && { scale }), ...(x && { x }), ...(y && { y }) };
}

/** What doesn't apply to a clip is left out. */
function describeClip(clip: Clip, lockedIds: ReadonlySet<string>) {
  const { id, kind, name, trackId, start, duration, assetId, offset, speed, text, icon, ui, transitionIn } = clip;
  const isWritten = text && !shows(clip, 'carousel') && !shows(clip, 'split');
  return {
    id,
    kind,
    name,
    track: trackId,
    start: r2(start),
    end: r2(clipEnd(clip)),
    duration: r2(duration),
    ...(assetId && { media_id: assetId, file_from: r2(offset), file_to: r2(offset + duration * speed) }),
    ...(speed !== 1 && { speed }),
    ...(playsSound(clip) && { volume: r2(settingOf(clip, 'volume')) }),
    ...(isWritten && { text: text.content }),
    ...(traitsOf(clip).lettered && {
      font_size: Math.round(settingOf(clip, 'text.size')),
      color: toHex(settingOf(clip, 'text.color')),
    }),
    ...(kind !== 'audio' && seenPlace(clip)),
    ...(shows(clip, 'caption') && { caption: true }),
    ...(icon && { icon: icon.name }),
    ...(ui && { piece: { kind: ui.kind, ...readableContent(ui) } }),
    ...(shows(clip, 'carousel') && { carousel: clip.carousel.items.length }),
    ...(transitionIn && { transition_in: transitionIn.id }),
    ...(clip.color?.lut && { look: clip.color.lut.name }),
    ...(clip.disabled && { disabled: true }),
    ...(clip.muted && { muted: true }),
    ...stateOf(clip),
    ...(lockedIds.has(trackId) && { locked: true }),
  };
}

/** A shorter black stretch isn't told of, in seconds. */
const SHORTEST_BLACK = 0.1;

type Black = {
  /** Where the film goes on after its last picture. */
  black_after?: number;
  /** Black stretches before that. */
  black_between?: Span[];
};

/** When a film is black behind its titles and logos. */
export function blackIn(film: Project): Black {
  const end = projectDuration(film) - TOUCH;
  const black = blackStretches(film).filter((span) => span.end - span.start >= SHORTEST_BLACK);
  const between = black.filter((span) => span.end <= end);
  const after = black.find((span) => span.end > end);
  return {
    ...(after && { black_after: r2(after.start) }),
    ...(between.length > 0 && { black_between: between.map(({ start, end }) => ({ start: r2(start), end: r2(end) })) }),
  };
}

/** The part of a long timeline that a model asks for. */
export type TimelinePart = Partial<Span> & { trackId?: string };

/** With more clips than this, an answer is longer than many models can read. */
const MOST_CLIPS = 150;

const BRIEF =
  'too many clips to tell them all: here are those that are selected or under the playhead; ask for the others with start and end, or track_id';

/** The clips of a part, from the front track on and in time order. */
function clipsOf(
  { tracks, clips }: Project,
  { start = 0, end = Number.POSITIVE_INFINITY, trackId }: TimelinePart,
): Clip[] {
  const places = new Map(tracks.map(({ id }, index) => [id, index]));
  const place = (clip: Clip) => places.get(clip.trackId) ?? 0;
  return Object.values(clips)
    .filter((clip) => clip.start < end && clipEnd(clip) > start && (trackId ?? clip.trackId) === clip.trackId)
    .sort((a, b) => place(a) - place(b) || a.start - b.start);
}

export function describe(project: Project, part: TimelinePart = {}) {
  const { name, width, height, fps, tracks, markers = [], rangeIn = null, rangeOut = null } = project;
  const { playhead, selection } = get();
  const asked = clipsOf(project, part);
  const isBrief = asked.length > MOST_CLIPS;
  const isAtHand = (clip: Clip) => selection.includes(clip.id) || isActive(clip, playhead);
  const told = isBrief ? asked.filter(isAtHand).slice(0, MOST_CLIPS) : asked;
  const lockedIds = lockedTracks(project);
  const count = (trackId: string) => asked.filter((clip) => clip.trackId === trackId).length;
  return {
    name,
    width,
    height,
    fps,
    duration: r2(projectDuration(project)),
    ...blackIn(project),
    playhead: r2(playhead),
    selection: selection.slice(0, MOST_CLIPS),
    tracks: tracks.map(({ id, kind, muted, hidden, locked }, index) => ({
      ...{ id, index, kind, muted, hidden, locked },
      ...(isBrief && { clips: count(id) }),
    })),
    ...(isBrief && { note: BRIEF }),
    clips: told.map((clip) => describeClip(clip, lockedIds)),
    markers,
    range: rangeIn === null && rangeOut === null ? null : { in: rangeIn, out: rangeOut },
  };
}
