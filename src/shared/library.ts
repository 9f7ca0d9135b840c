/** Groups of clips that are kept for every project, with all that is needed to build them again. */

import { withNewSeeds } from './layers/whole.ts';
import { type Asset, type Clip, type ClipKind, type Project, projectDuration, type Track } from './project.ts';
import { ASSET_SHAPE, CLIP_SHAPE } from './records.ts';
import { all, amount, flag, idOrName, mapById, number, oneOf, record, seconds, text, uniqueList } from './shape.ts';
import { withoutMissingRefs } from './timeline/clipRefs.ts';
import { mediaOf } from './timeline/mediaRefs.ts';

type ItemTrack = Pick<Track, 'id' | 'kind'>;

export type LibraryItem = {
  id: string;
  name: string;
  /** Milliseconds since 1970. */
  createdAt: number;
  /** The earliest begins at 0. */
  clips: Clip[];
  /** Those that the clips lay on, the front one first. */
  tracks: ItemTrack[];
  assets: Record<string, Asset>;
  duration: number;
  /** The frame that it was made for. */
  width: number;
  height: number;
  fav?: boolean;
  /** A picture as a data URL. */
  thumb?: string;
  /** The picture of one of its media files. */
  thumbPath?: string;
};

const ITEM_TRACK_SHAPE = record<ItemTrack>({ id: idOrName, kind: oneOf('visual', 'audio') }, {});

export const LIBRARY_SHAPE = uniqueList(
  record<LibraryItem>(
    {
      id: idOrName,
      name: text,
      createdAt: number,
      clips: uniqueList(CLIP_SHAPE),
      tracks: uniqueList(ITEM_TRACK_SHAPE),
      assets: mapById(ASSET_SHAPE),
      duration: seconds,
      ...all(amount, 'width', 'height'),
    },
    { fav: flag, ...all(text, 'thumb', 'thumbPath') },
    {
      id: undefined,
      name: '',
      createdAt: 0,
      clips: undefined,
      tracks: undefined,
      assets: {},
      duration: 0,
      width: 0,
      height: 0,
    },
  ),
);

/** A nested sequence means something only in its own project. */
export function canStore({ nest }: Clip): boolean {
  return !nest;
}

function roundToMicroseconds(t: number): number {
  return Math.round(t * 1e6) / 1e6;
}

/** Null when none of the clips can be kept. References to clips outside the group are left out. */
export function makeItem(project: Project, ids: readonly string[], name: string, id: string): LibraryItem | null {
  const picked = ids.flatMap((one) => project.clips[one] ?? []).filter(canStore);
  if (picked.length === 0) return null;

  const saved = new Set(picked.map((clip) => clip.id));
  const origin = Math.min(...picked.map((clip) => clip.start));
  const clips = picked.map((clip) => ({
    ...withoutMissingRefs(clip, (other) => saved.has(other)),
    start: roundToMicroseconds(clip.start - origin),
  }));
  const used = new Set(picked.map((clip) => clip.trackId));
  const media = new Set(clips.flatMap(mediaOf));
  return {
    id,
    name,
    createdAt: Date.now(),
    clips,
    tracks: project.tracks.filter((track) => used.has(track.id)).map(({ id: track, kind }) => ({ id: track, kind })),
    assets: Object.fromEntries(Object.entries(project.assets).filter(([asset]) => media.has(asset))),
    duration: projectDuration({ clips: Object.fromEntries(clips.map((clip) => [clip.id, clip])) }),
    width: project.width,
    height: project.height,
  };
}

/** The item's clips with other ids for themselves and their media, wherever they name them. */
export function withIds({ clips }: Pick<LibraryItem, 'clips'>, ids: ReadonlyMap<string, string>): Clip[] {
  const copies: Clip[] = JSON.parse(JSON.stringify(clips), (_, value) => ids.get(value) ?? value);
  // A damaged file may lack some clips: references to them could lead to their originals in the open project.
  const own = new Set(copies.map((copy) => copy.id));
  return withNewSeeds(copies.map((copy) => withoutMissingRefs(copy, (id) => own.has(id))));
}

export function itemKinds({ clips }: Pick<LibraryItem, 'clips'>): Map<ClipKind, number> {
  const counts = new Map<ClipKind, number>();
  for (const { kind } of clips) counts.set(kind, (counts.get(kind) ?? 0) + 1);
  return counts;
}
