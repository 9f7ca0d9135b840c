/** The document: one project with its sequences, tracks, clips and media, and the small pure functions on them. */

import type { Grade } from './color/grade.ts';
import type { ChromaKey, Flash, Ring } from './color/occlusion.ts';
import type { Carousel } from './layers/carousel.ts';
import type { Drawing } from './layers/drawing.ts';
import type { Glass } from './layers/glass.ts';
import type { Icon } from './layers/icon.ts';
import type { Mask } from './layers/mask.ts';
import type { PhotoFrame } from './layers/photoFrame.ts';
import type { UiPiece } from './layers/piece.ts';
import type { Retouch } from './layers/retouch.ts';
import type { SplitScreen } from './layers/split.ts';
import type { Text3D } from './layers/text3d.ts';
import type { TextPath } from './layers/textPath.ts';
import type { CloudAssetInfo, MatteFile, PeaksResult, ThumbStrip, TrackFile } from './media.ts';
import type { ClipAnim } from './motion/anims.ts';
import type { KeyMap } from './motion/keyframes.ts';
import type { ClipMotion } from './motion/motionPresets.ts';
import type { RampPoint } from './motion/ramp.ts';
import type { TransitionIn } from './motion/transitions.ts';
import type { CleanSettings } from './sound/clean.ts';
import type { ClipBeats, DuckSettings } from './sound/duck.ts';
import type { WordZoom } from './sound/wordZoom.ts';
import type { Caption } from './text/caption.ts';
import type { TextSound, TextStyle } from './text/style.ts';
import type { FollowLink, Lock, SurfacePin } from './tracking/follow.ts';
import type { CutFix, Cutout } from './tracking/mattes.ts';

export type TrackKind = 'visual' | 'audio';

export type Track = {
  id: string;
  kind: TrackKind;
  muted: boolean;
  hidden: boolean;
  locked: boolean;
};

export type Transform = {
  /** Where the anchor point stands, in project pixels from the frame's centre, y downwards. */
  x: number;
  y: number;
  scale: number;
  /** Degrees, clockwise on screen. */
  rotation: number;
  opacity: number;
  /** False when width and height scale apart; the width then has `scaleW`. */
  uniform?: boolean;
  scaleW?: number;
  /** The anchor's offset from the layer's centre, in the layer's own pixels. */
  ax?: number;
  ay?: number;
  flipH?: boolean;
};

export type ClipKind = 'video' | 'image' | 'audio' | 'text' | 'adjust';

export type Clip = {
  id: string;
  trackId: string;
  kind: ClipKind;
  name: string;
  assetId?: string;
  /** Timeline seconds. */
  start: number;
  duration: number;
  /** Source seconds shown at `start`. */
  offset: number;
  /** Source seconds played per timeline second; with a ramp, the mean speed. */
  speed: number;
  volume: number;
  muted: boolean;
  fadeIn: number;
  fadeOut: number;
  transform: Transform;

  keys?: KeyMap;
  ramp?: RampPoint[];
  transitionIn?: TransitionIn;
  anim?: ClipAnim;
  motion?: ClipMotion;
  masks?: Mask[];

  text?: TextStyle;
  caption?: Caption;
  icon?: Icon;
  ui?: UiPiece;
  textPath?: TextPath;
  text3d?: Text3D;
  drawing?: Drawing;
  split?: SplitScreen;
  carousel?: Carousel;
  glass?: Glass;
  frame?: PhotoFrame;
  retouch?: Retouch;

  color?: Grade;
  chroma?: ChromaKey;
  cutout?: Cutout | null;
  cutFix?: CutFix[];
  /** The clip is drawn behind the person of the video or picture clip `target`. */
  behind?: { target: string };
  ring?: Ring;
  flash?: Flash;

  nest?: { seqId: string };
  /** On a sound taken out of a video: that video clip. */
  linkedTo?: string;
  /** On a video whose sound plays from a linked clip. */
  detached?: boolean;
  disabled?: boolean;

  follow?: FollowLink | null;
  lock?: Lock | null;
  pin?: SurfacePin;

  clean?: CleanSettings;
  beats?: ClipBeats;
  duck?: DuckSettings;
  textSound?: TextSound;
  wordZoom?: WordZoom;
  /** On caption lines made from recognised speech. */
  fromSpeech?: boolean;
};

export type AssetKind = 'video' | 'audio' | 'image';

export type Asset = {
  id: string;
  path: string;
  name: string;
  kind: AssetKind;
  duration: number;
  width: number;
  height: number;
  fps: number;
  hasAudio: boolean;
  hasVideo: boolean;
  codec: string;
  size: number;
  /** A copy that the window can play, used in place of the file. */
  proxyPath?: string;
  thumb?: string;
  strip?: ThumbStrip;
  peaks?: PeaksResult;
  folder?: string;
  mattes?: Record<string, MatteFile>;
  tracks?: Record<string, TrackFile>;
  cloud?: CloudAssetInfo;
  missing?: boolean;
};

export type MediaFolder = { id: string; name: string; closed?: boolean };

export type ReferencePicture = { id: string; path: string; name: string };

export type SequenceView = { playhead: number; pps: number };

/** What belongs to one sequence; on the project itself these are the open sequence's. */
export type SequenceFields = {
  width: number;
  height: number;
  fps: number;
  tracks: Track[];
  clips: Record<string, Clip>;
  markers?: number[];
  rangeIn?: number | null;
  rangeOut?: number | null;
  fixedSize?: boolean;
  grade?: Grade;
};

/** A sequence put aside. */
export type Sequence = SequenceFields & { id: string; name: string; view?: SequenceView };

export type Project = SequenceFields & {
  version: number;
  id: string;
  name: string;
  assets: Record<string, Asset>;
  seqId: string;
  seqName: string;
  /** Every sequence except the open one. */
  sequences: Record<string, Sequence>;
  seqOrder: string[];
  openTabs: string[];
  /** Milliseconds since the epoch. */
  createdAt: number;
  updatedAt: number;
  mediaFolders?: MediaFolder[];
  refs?: ReferencePicture[];
  /** Corrected words of recognised speech: "file|language" to word index to text. */
  speechFixes?: Record<string, Record<number, string>>;
};

export const SEQ_FIELDS = [
  'width',
  'height',
  'fps',
  'tracks',
  'clips',
  'markers',
  'rangeIn',
  'rangeOut',
  'fixedSize',
  'grade',
] as const satisfies readonly (keyof SequenceFields)[];

export const DEFAULT_TRANSFORM: Transform = { x: 0, y: 0, scale: 1, rotation: 0, opacity: 1 };
