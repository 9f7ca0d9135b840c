/** What the steps of a frame work with. */

import type { Clip, Project } from '#shared/project.ts';
import type { Compositor } from '../gl/Compositor.ts';
import type { LayerDraw } from '../gl/passes/layer.ts';
import type { Mattes } from '../gl/selection.ts';
import type { ColorTools } from './shownGrade.ts';

/** The picture of a clip at one moment. */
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
 * Returns the picture of a clip, which comes with its keyframed settings as they are now; null while there is none.
 * `view` is the project with the size, rate and grade of the sequence that the clip lies in.
 */
export type ResolveLayer = (clip: Clip, view: Project) => ClipLayer | null;

/** What the tools in use want to see; without any, a frame looks as it is exported. */
export type FrameOptions = ColorTools & {
  /** The clip whose chroma key shows what it leaves, in white. */
  chromaView?: string | null;
  /** The clip whose chroma key is left off. */
  chromaOff?: string | null;
  /** The clip that faintly shows what its cut-out takes away. */
  cutGhost?: string | null;
  /** The clip that lets its surface show through while that is marked. */
  faint?: string | null;
};

/** A frame being drawn, as one of its sequences sees it. */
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
  /** The clips of all sequences that can be seen, back-most first. */
  visible: Clip[];
  /** The clips that begin with a transition, whether they are seen or not. */
  cuts: Clip[];
  /** How the clips of this sequence were drawn so far, by clip id. */
  drawn: Map<string, LayerDraw>;
  /** Draws the clips of the open sequence, or of a nest: for the steps, which it calls and so can't import. */
  drawClips: (frame: Frame, nest?: string) => void;
};
