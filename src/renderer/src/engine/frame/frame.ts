/** The types that the steps of drawing a frame share. */

import type { Clip, Project } from '#shared/project.ts';
import type { Compositor } from '../gl/Compositor.ts';
import type { LayerDraw } from '../gl/passes/layer.ts';
import type { Mattes } from '../gl/selection.ts';
import type { ColorTools } from './shownGrade.ts';

/** The uploaded picture of a clip at one moment. */
export type ClipLayer = {
  /** Texture key. */
  key: string;
  /** The size at scale 1, in pixels of the sequence that the clip lies in. */
  width: number;
  height: number;
  /** The subject mattes that are loaded for this very picture. */
  mattes?: Mattes;
};

/**
 * Uploads the picture of a clip, and returns null while it is loading. `clip` has its keyframed settings as they are at
 * this moment. `view` is the project with the size, rate and grade of the sequence that the clip lies in.
 */
export type ResolveLayer = (clip: Clip, view: Project) => ClipLayer | null;

/** Changes of the picture for the tools of the editor. Without any, a frame looks as in the export. */
export type FrameOptions = ColorTools & {
  /** The clip of which the matte of its chroma key is shown. */
  chromaView?: string | null;
  /** The clip that is drawn without its chroma key. */
  chromaOff?: string | null;
  /** The clip whose removed background is faintly visible. */
  cutGhost?: string | null;
  /** The clip that is drawn faintly, while the surface that it is pinned to is marked. */
  faint?: string | null;
};

/** The frame that is being drawn, for one of its sequences. */
export type Frame = {
  comp: Compositor;
  /** The flattened project with the size, rate and grade of this sequence. */
  project: Project;
  /** Timeline seconds. */
  t: number;
  resolve: ResolveLayer;
  /** The texture keys that the frame uses. */
  keep: Set<string>;
  options: FrameOptions;
  /** The visible clips of all sequences, from back to front. */
  visible: Clip[];
  /** All clips that begin with a transition, also invisible ones. */
  cuts: Clip[];
  /** The layers of this sequence that were drawn so far, by clip id. */
  drawnLayers: Map<string, LayerDraw>;
  /** Draws the clips of the open sequence, or of a nest. It is here because importing it would make a circle. */
  drawClips: (frame: Frame, nest?: string) => void;
};
