/**
 * Draws one frame of the viewer from the state of the store (`viewerState.ts`). Afterwards it updates the sound,
 * prepares the next clips, and releases what isn't used any more. `frame/drawFrame.ts` draws the picture itself, for
 * exports too.
 */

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

/** The loaded media and drawn layers, which are kept from frame to frame. */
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
  /** The clips' own sound is heard instead of its cleaned copies. */
  original: boolean;
  /** The keys of its textures. */
  keep: Set<string>;
  /** A picture is still loading, so its clip is missing. */
  isIncomplete: boolean;
  /** Work for later frames, to be done when the window is idle. */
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
    isIncomplete: false,
    later: [],
  };
  const { project, t, rate, keep } = frame;
  setWaveProject(project);
  const noted = <Picture>(picture: Picture | null): Picture | null => {
    frame.isIncomplete ||= picture === null;
    return picture;
  };
  const footage: Footage = {
    image: (asset) => noted(parts.pictures.show(comp, asset)),
    cardImage: (asset) => noted(parts.cards.show(comp, asset)),
    video: (clip, asset, _, mattes) => noted(parts.media.show(comp, clip, asset, t, rate, mattes)),
    stills: (clip, mattes) => noted(parts.stills.show(comp, clip, mattes)),
  };
  // While one draws, the whole drawing is shown. During playback it draws itself as usual.
  const shownWhole = state.playing ? null : state.drawMode;
  const later = (work: () => void) => frame.later.push(work);
  const sources = { comp, t, footage, cache: parts.layers, shownWhole, keep, later };
  const fresh = view === 'viewer' ? clipPastEntrance(state, project, t) : null;
  const shown = fresh ? { ...project, clips: { ...project.clips, [fresh.id]: fresh } } : project;
  // Titles and graphics take their animation from the time, so they get a later one.
  const sourcesPastEntrance =
    fresh?.kind === 'text'
      ? { ...sources, t: timePastEntrance(wholeOf(project, fresh)), shownWhole: fresh.id }
      : sources;
  // A text doesn't move while it is being typed.
  const resolve: ResolveLayer = (clip, sequence) => {
    if (clip.id === state.textEdit) return clipLayer(sources, sequence, withoutMotion(clip));
    return clipLayer(clip.id === fresh?.id ? sourcesPastEntrance : sources, sequence, clip);
  };
  const options = frameOptions(state, view);

  const split = view === 'viewer' && !state.bypassColor ? state.colorSplit : null;
  if (split !== null) {
    drawFrame(comp, shown, t, resolve, keep, { ...options, bypassColor: true });
    hold(comp);
  }
  drawFrame(comp, shown, t, resolve, keep, options);
  if (split !== null) splitWithHeld(comp, split);
  // If nothing is loading, the missing pictures can't be read, and it makes no sense to wait for them.
  frame.isIncomplete &&= isBehind(parts);
  return frame;
}

/** Whether something that the last frame shows is still loading. */
export function isBehind({ media, pictures, cards, stills }: FrameParts): boolean {
  return [media, pictures, cards, stills].some((part) => part.isBehind);
}

/** While playing, the file of a clip is prepared this many seconds before it begins. */
const AHEAD = 2;

/** Keeps the sound in sync with the playhead while no frame is drawn. */
export function followSound({ media }: FrameParts, state: ViewerState): void {
  if (state.playing) media.updateSound(flatten(state.project), timeShown(state), state.playRate, state.hearOriginal);
}

/**
 * Call it after each frame: updates the sound, prepares the clips that begin next, and releases what isn't used any
 * more.
 */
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
  media.finishFrame(project, t, rate, keep, original);
  for (const key of [...pictures.tidy(), ...cards.tidy(), ...stills.tidy()]) keep.add(key);
  tidyCache(layers, project, keep);
  comp.releaseExcept(keep);
}
