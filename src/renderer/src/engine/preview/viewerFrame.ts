/** One frame of the viewer: drawn from what the store holds, then followed by the upkeep of what it was drawn from. */

import { wholeOf } from '#shared/layers/whole.ts';
import type { Clip, Project } from '#shared/project.ts';
import { flatten } from '#shared/timeline/nest.ts';
import type { Footage, LayerCache } from '../clipLayer/kind.ts';
import { clipLayer, tidyCache } from '../clipLayer/kinds.ts';
import { clipMattes } from '../clipLayer/mattes.ts';
import type { PictureFiles } from '../clipLayer/PictureFiles.ts';
import type { StillMattes } from '../clipLayer/StillMattes.ts';
import { drawFrame } from '../frame/drawFrame.ts';
import type { ResolveLayer } from '../frame/frame.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { hold, splitWithHeld } from '../gl/passes/split.ts';
import { setWaveProject } from '../loaded/waves.ts';
import { upcomingFiles } from './activeSounds.ts';
import type { MediaElements } from './MediaElements.ts';
import { clipPastEntrance, timePastEntrance } from './pastEntrance.ts';
import { frameOptions, timeShown, type View, type ViewerState } from './viewerState.ts';

/** What frames are drawn from, kept from one to the next. */
export type FrameParts = {
  media: MediaElements;
  pictures: PictureFiles;
  cards: PictureFiles;
  stills: StillMattes;
  layers: LayerCache;
};

type DrawnFrame = {
  /** Flattened. */
  project: Project;
  t: number;
  /** 0 while nothing plays. */
  rate: number;
  /** Whether the clips' own sound is heard, and not its cleaned copies. */
  original: boolean;
  /** The keys of its textures. */
  keep: Set<string>;
  /** Whether a clip is left out, as its picture isn't there yet. */
  lacks: boolean;
  /** What can be done for later frames, in the time that this one leaves. */
  later: (() => void)[];
};

function withoutMotion(clip: Clip): Clip {
  const { textPath } = clip;
  return { ...clip, anim: undefined, textPath: textPath && { ...textPath, motion: 'none' } };
}

export function drawViewer(comp: Compositor, parts: FrameParts, state: ViewerState, view: View): DrawnFrame {
  const frame: DrawnFrame = {
    project: flatten(state.project),
    t: timeShown(state),
    rate: state.playing ? state.playRate : 0,
    original: state.hearOriginal,
    keep: new Set(),
    lacks: false,
    later: [],
  };
  const { project, t, rate, keep } = frame;
  setWaveProject(project);
  const noted = <Picture>(picture: Picture | null): Picture | null => {
    frame.lacks ||= picture === null;
    return picture;
  };
  const footage: Footage = {
    image: (asset) => noted(parts.pictures.show(comp, asset)),
    cardImage: (asset) => noted(parts.cards.show(comp, asset)),
    video: (clip, asset, _, mattes) => noted(parts.media.show(comp, clip, asset, t, rate, mattes)),
    stills: (clip, mattes) => noted(parts.stills.show(comp, clip, mattes)),
  };
  // Played, a drawing draws itself, also while it is being drawn on.
  const shownWhole = state.playing ? null : state.drawMode;
  const later = (work: () => void) => frame.later.push(work);
  const sources = { comp, t, footage, cache: parts.layers, shownWhole, keep, later };
  const coming = view === 'viewer' ? clipPastEntrance(state, project, t) : null;
  const shown = coming ? { ...project, clips: { ...project.clips, [coming.id]: coming } } : project;
  // What moves by itself is shown as it will be later.
  const there =
    coming?.kind === 'text'
      ? { ...sources, t: timePastEntrance(wholeOf(project, coming)), shownWhole: coming.id }
      : sources;
  // Words that are being typed stand still.
  const resolve: ResolveLayer = (clip, sequence) => {
    if (clip.id === state.textEdit) return clipLayer(sources, sequence, withoutMotion(clip));
    return clipLayer(clip.id === coming?.id ? there : sources, sequence, clip);
  };
  const options = frameOptions(state, view);

  const split = view === 'viewer' && !state.bypassColor ? state.colorSplit : null;
  if (split !== null) {
    drawFrame(comp, shown, t, resolve, keep, { ...options, bypassColor: true });
    hold(comp);
  }
  drawFrame(comp, shown, t, resolve, keep, options);
  if (split !== null) splitWithHeld(comp, split);
  // What can't be read never comes.
  frame.lacks &&= isBehind(parts);
  return frame;
}

/** Whether something that the last frame shows is still on its way. */
export function isBehind({ media, pictures, cards, stills }: FrameParts): boolean {
  return [media, pictures, cards, stills].some((part) => part.isBehind);
}

/** How long before its start a clip's file is made ready while playing, in seconds. */
const AHEAD = 2;

/** Brings the sound to the playhead's time while no frame is drawn. */
export function followSound({ media }: FrameParts, state: ViewerState): void {
  if (state.playing) media.hear(flatten(state.project), timeShown(state), state.playRate, state.hearOriginal);
}

/** Brings the sound to the frame's time, makes ready what comes on next, and releases what is done with. */
export function finishViewerFrame(
  comp: Compositor,
  parts: FrameParts,
  { project, t, rate, original, keep }: DrawnFrame,
): void {
  const { media, pictures, cards, stills, layers } = parts;
  for (const { clip, asset, card, start } of rate > 0 ? upcomingFiles(project, t, AHEAD) : []) {
    const mattes = clipMattes(project, clip, asset);
    if (asset.kind === 'image' && card !== undefined) cards.load(comp, asset);
    else if (clip.kind === 'image') {
      pictures.load(comp, asset);
      stills.load(comp, mattes);
    } else media.prepare(clip, asset, start, mattes, original);
  }
  media.keepUp(project, t, rate, keep, original);
  for (const key of [...pictures.tidy(), ...cards.tidy(), ...stills.tidy()]) keep.add(key);
  tidyCache(layers, project, keep);
  comp.releaseExcept(keep);
}
