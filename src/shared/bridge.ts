/**
 * The bridge: everything the editor window may ask of the host. This file is the one list of it; the host's handlers
 * and the window's object are both checked against it by the compiler.
 */

import type { AiEntry, AiSettings, ChatMessage, ChatResult, DoorCall, DoorReply, DoorState } from './ai.ts';
import type {
  BeatsResult,
  CloudAssetInfo,
  CloudFile,
  CloudProgress,
  CopyWay,
  ExportJob,
  ExportResult,
  LevelsResult,
  LinkListing,
  LutEntry,
  LutGroup,
  MatteEvent,
  MatteRequest,
  PeaksResult,
  ProjectSummary,
  SkinTone,
  SpeechLang,
  SpeechModelState,
  SpeechProgress,
  ThumbsResult,
  TrackEvent,
  WordsResult,
} from './media.ts';
import type { MENU_KEYS } from './menuKeys.ts';
import type { Asset } from './project.ts';
import type { CleanSettings } from './sound/clean.ts';
import type { TrackRequest } from './tracking/trackName.ts';

/** A project as its file holds it: JSON in UTF-8. */
export type WrittenProject = {
  id: string;
  json: Uint8Array;
  /** The file it replaces holds what couldn't be read: a copy of that file stays beside it. */
  keepOld?: boolean;
};

/** Asked of the host and answered once, or rejected with the host's error. */
export type Requests = {
  pickMedia(): string[];
  probe(path: string): Asset | null;
  makeThumbs(asset: Asset): ThumbsResult;
  makePeaks(asset: Asset): PeaksResult | null;
  makeLevels(asset: Asset): LevelsResult | null;
  makeBeats(asset: Asset): BeatsResult | null;
  makeWords(asset: Asset, lang: SpeechLang): WordsResult;
  speechModel(): SpeechModelState;
  getSpeechModel(): void;
  stopSpeechModel(): void;
  makeProxy(asset: Asset, way: CopyWay): string | null;
  makeClean(asset: Asset, clean: CleanSettings): string | null;

  saveProject(project: WrittenProject): void;
  /** As it lies in its file, with the media marked whose files are gone; null when it can't be read. */
  loadProject(id: string): unknown;
  listProjects(): ProjectSummary[];
  deleteProject(id: string): void;
  lastProjectId(): string | null;
  /** Whether the window went down with a project, or was last seen opening it. */
  isDoubted(id: string): boolean;
  /** Whether the host holds changes of a project that it couldn't write. */
  isUnsaved(id: string): boolean;

  pickExportPath(name: string): string | null;
  /** The id of the export, or why there is none. */
  exportStart(job: ExportJob): string | ExportResult;
  /** Null as long as the export takes more, else how it ended. */
  exportFrame(id: string, pixels: Uint8Array): ExportResult | null;
  exportFinish(id: string): ExportResult;
  exportCancel(id: string): void;

  listLuts(): LutEntry[];
  importLuts(): LutEntry[];
  saveLut(name: string, text: string): LutEntry;
  exportLut(name: string, text: string): string | null;
  savePng(name: string, bytes: Uint8Array): string | null;
  readData(name: string): string | null;
  writeData(name: string, text: string): void;
  fileExists(path: string): boolean;
  openSrt(): { path: string; text: string } | null;
  readSrt(path: string): string | null;
  saveSrt(name: string, text: string): string | null;
  pickImages(several: boolean): string[];
  writeRef(projectId: string, name: string, bytes: Uint8Array): string;
  writeSfx(name: string, bytes: Uint8Array): string;
  writeRecording(projectId: string, name: string, bytes: Uint8Array): string;
  micAccess(): boolean;
  pickSounds(): string[];
  sfxPackDir(): string;
  deleteLut(path: string): void;
  lutLibrary(): LutGroup[];
  addLutFolder(): boolean;
  addLutFolderPath(path: string): void;
  removeLutFolder(path: string): void;
  cacheLut(path: string): void;
  cachedLut(path: string): string | null;

  matteStart(request: MatteRequest): string;
  matteCancel(jobId: string): void;
  matteSkin(input: string, start?: number, end?: number): SkinTone | { error: string };
  trackStart(request: TrackRequest): string;
  trackCancel(jobId: string): void;

  doorOpen(): DoorState;
  doorClose(): DoorState;
  doorState(): DoorState;
  doorLink(): { ok: boolean; path: string; error?: string };
  doorEntry(): Record<string, unknown> | null;

  aiSettings(): AiSettings;
  aiSaveEntries(entries: AiEntry[]): AiSettings;
  aiSetKey(id: string, key: string | null): AiSettings;
  aiChat(requestId: string, messages: ChatMessage[]): ChatResult;

  cloudList(link: string): LinkListing;
  cloudAdd(files: CloudFile[], title: string): Asset[];
  cloudResume(items: { path: string; cloud: CloudAssetInfo }[]): string[];
  cloudState(): CloudProgress[];
};

/** Told to the host; nothing comes back. */
export type Notices = {
  /** The window goes on well with the project open. */
  projectStands(id: string): void;
  showInFolder(path: string): void;
  doorReply(reply: DoorReply): void;
  aiStop(requestId: string): void;
};

export type MenuCommand = keyof typeof MENU_KEYS;

/** Pushed by the host, by the member that hears them. */
export type Pushes = {
  onSpeech: SpeechProgress;
  onSpeechModel: SpeechModelState;
  onMatte: MatteEvent;
  onTrack: TrackEvent;
  onMenu: MenuCommand;
  onDoorCall: DoorCall;
  onCloud: CloudProgress;
};

/** What the host does for each request. */
export type Answers = {
  [K in keyof Requests]: (
    ...args: Parameters<Requests[K]>
  ) => ReturnType<Requests[K]> | Promise<ReturnType<Requests[K]>>;
};

/** Sends an event to the window, which hears it through the member of that name. */
export type Push = <K extends keyof Pushes>(member: K, payload: Pushes[K]) => void;

export type Bridge = {
  [K in keyof Requests]: (...args: Parameters<Requests[K]>) => Promise<ReturnType<Requests[K]>>;
} & Notices & {
    /** Each returns the function that ends the subscription. */
    [K in keyof Pushes]: (callback: (payload: Pushes[K]) => void) => () => void;
  } & {
    /** The local path of a dropped file, "" when it has none. */
    pathForFile(file: File): string;
    platform: string;
    isTest: boolean;
  };

/** Passes on a list that names every member of `T`; one that is left out doesn't compile. */
function everyNameOf<T>() {
  return <N extends keyof T>(names: readonly N[] & ([keyof T] extends [N] ? unknown : Exclude<keyof T, N>)) => names;
}

export const REQUESTS = everyNameOf<Requests>()([
  'pickMedia',
  'probe',
  'makeThumbs',
  'makePeaks',
  'makeLevels',
  'makeBeats',
  'makeWords',
  'speechModel',
  'getSpeechModel',
  'stopSpeechModel',
  'makeProxy',
  'makeClean',

  'saveProject',
  'loadProject',
  'listProjects',
  'deleteProject',
  'lastProjectId',
  'isDoubted',
  'isUnsaved',

  'pickExportPath',
  'exportStart',
  'exportFrame',
  'exportFinish',
  'exportCancel',

  'listLuts',
  'importLuts',
  'saveLut',
  'exportLut',
  'savePng',
  'readData',
  'writeData',
  'fileExists',
  'openSrt',
  'readSrt',
  'saveSrt',
  'pickImages',
  'writeRef',
  'writeSfx',
  'writeRecording',
  'micAccess',
  'pickSounds',
  'sfxPackDir',
  'deleteLut',
  'lutLibrary',
  'addLutFolder',
  'addLutFolderPath',
  'removeLutFolder',
  'cacheLut',
  'cachedLut',

  'matteStart',
  'matteCancel',
  'matteSkin',
  'trackStart',
  'trackCancel',

  'doorOpen',
  'doorClose',
  'doorState',
  'doorLink',
  'doorEntry',

  'aiSettings',
  'aiSaveEntries',
  'aiSetKey',
  'aiChat',

  'cloudList',
  'cloudAdd',
  'cloudResume',
  'cloudState',
]);

export const NOTICES = everyNameOf<Notices>()(['projectStands', 'showInFolder', 'doorReply', 'aiStop']);

export const PUSHES = everyNameOf<Pushes>()([
  'onSpeech',
  'onSpeechModel',
  'onMatte',
  'onTrack',
  'onMenu',
  'onDoorCall',
  'onCloud',
]);
