/** Records that the host's media jobs return and that media items keep. */

import type { ExportFailure } from './exportFailure.ts';

/** The time stamp of a media file's second 0, as each of its readers counts. Time stamps may begin anywhere. */
export type FileClock = {
  /** In the window's players, for the file or copy that they play. Null where they need a copy. */
  played: number | null;
  /** In ffmpeg, which counts from the first packet of all. */
  read: number;
  /**
   * Where the window plays a copy: in the file itself, whose pictures can be larger. Null where a film needs the copy,
   * too. Earlier versions didn't note it.
   */
  own?: number | null;
};

/** While both are the same, so is the file's content. */
export type FileState = {
  size: number;
  /** Milliseconds since the epoch. */
  modified: number;
};

/** A file that was written less than this ago may still be being copied, in milliseconds. */
export const SETTLED_AFTER = 1000;

/** How a copy is made for the window: the frames are kept and get another container, or they are encoded anew. */
export type CopyWay = 'kept' | 'encoded';

export type ThumbStrip = {
  path: string;
  count: number;
  tileW: number;
  tileH: number;
  /** Source seconds between the starts of two tiles. */
  interval: number;
};

/** A file of one unsigned byte per bucket: the loudest sample in it. */
export type PeaksResult = { path: string; perSecond: number };

/** A file of one signed byte of dB per bucket. */
export type LevelsResult = { path: string; perSecond: number };

export type ThumbsResult = { thumb?: string; strip?: ThumbStrip };

/** Times in seconds of the file. */
export type BeatsResult = { bpm: number; times: number[]; strong: number[] };

export type MatteFile = {
  path: string;
  /** The source seconds that the matte covers. */
  start: number;
  end: number;
  width: number;
  height: number;
  background?: [number, number, number];
  /** Nobody was found: it is black all through. */
  empty?: boolean;
};

export type TrackFile = { path: string; start: number; end: number };

export type MatteRequest = {
  input: string;
  image: boolean;
  mode: 'person' | 'subject' | 'object' | 'flat' | 'auto';
  point?: { x: number; y: number; t: number };
  start?: number;
  end?: number;
  tolerance?: number;
  inner?: boolean;
};

export type MatteEvent =
  | { jobId: string; progress: number; fps?: number }
  | { jobId: string; error: string }
  | { jobId: string; file: MatteFile };

export type TrackEvent =
  { jobId: string; progress: number } | { jobId: string; error: string } | { jobId: string; file: TrackFile };

export type SkinTone = {
  hue: number;
  hueSpread: number;
  satLow: number;
  satHigh: number;
  lumLow: number;
  lumHigh: number;
};

export type CloudProvider = 'drive' | 'dropbox' | 'direct';

export type CloudAssetInfo = {
  provider: CloudProvider;
  fileId: string;
  url: string;
  total: number;
  /** The title of the listing it came from. */
  from: string;
  pending?: boolean;
};

export type CloudFile = {
  id: string;
  provider: CloudProvider;
  name: string;
  kind: 'video' | 'audio' | 'image';
  size: number;
  url: string;
  thumbUrl?: string;
  thumb?: string;
};

/** An error of downloads, and of the copies that some files need. */
export const DISK_FULL = 'the disk is full';

/** An error of downloads that trying again doesn't help: the link has expired, or asks for a login. */
export const LINK_ENDED = 'the link does not give this file any more';

/** The error for a drive that hangs, as network drives do. */
export const NO_ANSWER = 'the drive gives no answer';

export type CloudProgress = { path: string; received: number; total: number; done: boolean; error?: string };

export type LinkProblem = 'not-a-link' | 'unsupported' | 'dropbox-folder' | 'private' | 'empty' | 'failed';

export type LinkListing =
  | { ok: true; provider: CloudProvider; title: string; files: CloudFile[]; skipped: number }
  | { ok: false; problem: LinkProblem; detail?: string };

export type LutEntry = { path: string; name: string };

/** A file that was chosen to be imported; one that is no LUT stays where it is. */
export type ImportedLut = LutEntry & { refused?: true };

export type LutGroup = {
  id: string;
  source: 'folder' | 'premiere' | 'photoshop' | 'resolve';
  title: string;
  folder: string;
  luts: LutEntry[];
  removable: boolean;
};

export type SpeechLang = 'ar' | 'en' | 'auto';
export type HeardWord = { text: string; t: number; end: number; p: number };
export type SpeechWords = { language: string; words: HeardWord[] };
export type WordsResult = { ok: true; speech: SpeechWords } | { ok: false; reason: 'noSound' | 'missing' | 'failed' };
export type SpeechProgress = { assetId: string; progress: number };
/** How far the host is with cleaning a file’s sound; `key` tells how it is cleaned. */
export type CleanProgress = { path: string; key: string; progress: number };
/** Why the program that hears speech couldn't be built. */
export type EngineProblem = {
  problem: 'space' | 'network' | 'tools' | 'failed';
  /** Where others are missing that build it: the command that installs them, or their names. */
  tools?: string;
};

/** How the building of that program goes, 0 to 1. */
export type EngineBuild = { progress: number } | EngineProblem;

export type SpeechModelState = {
  engine: boolean;
  /** Set while there is no engine. */
  build?: EngineBuild;
  model: boolean;
  bytes: number;
  received: number;
  busy: boolean;
  error?: 'space' | 'network' | 'damaged';
};

export type ExportCodec = 'h264' | 'hevc' | 'prores4444' | 'png';

/** "rgba" has the bottom row first, the others the top row, and colours of BT.709 in video range. */
export type FrameFormat = 'rgba' | 'nv12' | 'yuv420p';

export type AudioEntry = {
  path: string;
  /** Which of the file's audio tracks, the first being 0. */
  heard?: number;
  /** The time stamp of the file's second 0 in ffmpeg. */
  zero?: number;
  /** Timeline seconds. */
  start: number;
  duration: number;
  /** Source seconds. */
  offset: number;
  speed: number;
  volume: number;
  /** [seconds from the entry's start, linear gain]. */
  volumeLine?: [number, number][];
  fadeIn: number;
  fadeOut: number;
};

export type ExportJob = {
  outPath: string;
  width: number;
  height: number;
  fps: number;
  duration: number;
  audioStart?: number;
  codec: ExportCodec;
  /** kbit/s. */
  bitrate: number;
  /** "rgba" when it isn't given. */
  frames?: FrameFormat;
  audio: AudioEntry[];
  /** Target in LUFS. */
  loudness: number | null;
  /** Files of the project, none of which the export may overwrite. */
  sources: string[];
  /** Only films of this run of the program are replaced: in place of any other file, the next free name is taken. */
  keepOthers?: boolean;
};

/** `outPath` is the file or the folder of pictures that was written. */
export type ExportResult = { ok: true; outPath: string } | ExportFailure | { ok: false; error: 'cancelled' };

export type ProjectSummary = { id: string; name: string; updatedAt: number; duration: number };

/** A voice-over whose window or program was killed during the recording. */
export type UnfinishedTake = {
  /** Where the finished file will be. */
  path: string;
  size: number;
  duration: number;
};
