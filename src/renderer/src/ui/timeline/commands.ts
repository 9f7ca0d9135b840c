/** What can be done on the timeline: its tools, where the playhead goes, its marks, and cutting and changing clips. */

import {
  ArrowLeftToLine,
  ArrowRightToLine,
  AudioLines,
  Bookmark,
  Copy,
  MousePointer2,
  MoveHorizontal,
  Scissors,
  SkipBack,
  SkipForward,
  SquareSplitHorizontal,
  X,
  ZoomIn,
  ZoomOut,
} from 'lucide-react';
import { type ClipKind, projectDuration } from '#shared/project.ts';
import type { TextKey } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { type Command, type Commands, canChangePicked, hasPickedClip } from '../parts/input/command.ts';
import { BraceClose, BraceOpen, BracePair } from './markIcons.ts';
import { MagnetIcon, RippleIcon, SnappingIcon } from './switchIcons.ts';
import { HEADER_WIDTH, timelineArea } from './timelineArea.ts';
import { zoomAround } from './view.ts';

const ZOOM_STEP = 1.4;
/** Room after the last clip when the timeline is fitted, in pixels. */
const FIT_MARGIN = 60;
const VOLUME_STEP = 0.1;
/** Length of the fades that take the click out of a cut, in seconds. */
const SOFT_CUT = 0.02;

function step(frames: number): void {
  const { playhead, project } = store.get();
  store.set({ playing: false });
  store.seek(playhead + frames / project.fps);
}

/** Zooms the timeline to the whole sequence. */
function fitTimeline(): void {
  const duration = projectDuration(store.get().project);
  const area = timelineArea.current;
  if (duration <= 0 || !area) return;
  store.setZoom((area.clientWidth - HEADER_WIDTH - FIT_MARGIN) / duration);
  area.scrollLeft = 0;
}

function clearRangeOrSelection(): void {
  const { rangeIn, rangeOut } = store.get().project;
  if (rangeIn == null && rangeOut == null) store.select([]);
  else store.clearRange();
}

/** Picked words of the film's talk always go with their time. */
function rippleDelete(): void {
  if (!store.cutPickedText()) store.deleteSelection(true);
}

/** Moves the picked clips into a sequence of their own and offers its name for typing. */
function nestAndName(): void {
  const id = store.nestSelection();
  if (id) store.set({ binTab: 'media', renaming: { id, where: 'bin' } });
}

function moveBy(frames: number, label: TextKey, key: string): Command {
  return { label, keys: [key], repeat: true, run: () => store.moveSmart(frames), possible: canChangePicked };
}

const hasPickedPicture = () => store.selectedClips().some(({ kind }) => kind !== 'audio');

function hasPickedSound(...kinds: ClipKind[]): boolean {
  const { assets } = store.get().project;
  return store.selectedClips().some(({ kind, assetId = '' }) => kinds.includes(kind) && assets[assetId]?.hasAudio);
}

export const timelineCommands = {
  split: { label: 'split', icon: SquareSplitHorizontal, keys: ['mod+KeyB'], run: () => store.splitAtPlayhead() },
  splitAll: { label: 'splitAll', keys: ['mod+shift+KeyB'], run: () => store.splitAtPlayhead(true) },
  selectMode: {
    label: 'selectMode',
    icon: MousePointer2,
    keys: ['KeyA'],
    run: () => store.set({ tool: 'select' }),
    active: ({ tool }) => tool === 'select',
  },
  splitMode: {
    label: 'splitMode',
    icon: Scissors,
    keys: ['KeyB'],
    run: () => store.set({ tool: 'split' }),
    active: ({ tool }) => tool === 'split',
  },
  selectHere: { label: 'selectHere', keys: ['KeyS'], run: store.selectAtPlayhead },
  selectLeft: { label: 'selectLeft', keys: ['BracketLeft'], run: () => store.selectSide('left') },
  selectRight: { label: 'selectRight', keys: ['BracketRight'], run: () => store.selectSide('right') },
  magnet: {
    label: 'magnet',
    icon: MagnetIcon,
    keys: ['KeyP'],
    run: () => store.set({ magnet: !store.get().magnet }),
    active: ({ magnet }) => magnet,
  },
  snapping: {
    label: 'snapping',
    icon: SnappingIcon,
    keys: ['KeyN'],
    run: () => store.set({ snapping: !store.get().snapping }),
    active: ({ snapping }) => snapping,
  },
  rippleTrim: {
    label: 'rippleTrim',
    icon: RippleIcon,
    run: () => store.set({ ripple: !store.get().ripple }),
    active: ({ ripple }) => ripple,
  },
  meterToggle: {
    label: 'meterToggle',
    icon: AudioLines,
    run: () => store.set({ meterShown: !store.get().meterShown }),
    active: ({ meterShown }) => meterShown,
  },
  zoomIn: { label: 'zoomIn', icon: ZoomIn, keys: ['mod+Equal'], repeat: true, run: () => zoomAround(ZOOM_STEP) },
  zoomOut: { label: 'zoomOut', icon: ZoomOut, keys: ['mod+Minus'], repeat: true, run: () => zoomAround(1 / ZOOM_STEP) },
  fitTimeline: { label: 'fitTimeline', icon: MoveHorizontal, keys: ['shift+KeyZ'], run: fitTimeline },

  deactivate: { label: 'deactivate', keys: ['KeyV'], run: store.toggleDisabled, possible: canChangePicked },
  extractAudio: {
    label: 'extractAudio',
    keys: ['shift+ctrl+KeyS'],
    run: store.toggleDetachAudio,
    possible: () => hasPickedSound('video'),
  },
  smoothCuts: {
    label: 'smoothCuts',
    run: () => store.smoothCuts(store.get().selection, SOFT_CUT),
    possible: () => hasPickedSound('video', 'audio'),
  },
  mirror: { label: 'mirror', run: store.mirrorSelection, possible: hasPickedPicture },
  rotate90: { label: 'rotate90', run: store.rotateSelection, possible: hasPickedPicture },
  nest: { label: 'nest', run: nestAndName, possible: hasPickedClip },

  addMarker: { label: 'addMarker', icon: Bookmark, keys: ['KeyM'], run: store.toggleMarker },
  nextMarker: { label: 'nextMarker', keys: ['shift+KeyM'], run: () => store.gotoMarker(1) },
  prevMarker: { label: 'prevMarker', keys: ['alt+shift+KeyM'], run: () => store.gotoMarker(-1) },
  prevFrame: { label: 'prevFrame', keys: ['ArrowLeft'], repeat: true, run: () => step(-1) },
  nextFrame: { label: 'nextFrame', keys: ['ArrowRight'], repeat: true, run: () => step(1) },
  manyFramesBack: { label: 'manyFrames', keys: ['shift+ArrowLeft'], repeat: true, run: () => step(-10) },
  manyFramesOn: { label: 'manyFrames', keys: ['shift+ArrowRight'], repeat: true, run: () => step(10) },
  firstFrame: { label: 'firstFrame', icon: SkipBack, keys: ['Home'], run: () => store.seek(0) },
  lastFrame: {
    label: 'lastFrame',
    icon: SkipForward,
    keys: ['End'],
    run: () => store.seek(projectDuration(store.get().project)),
  },
  prevCut: { label: 'prevCut', keys: ['ArrowUp'], repeat: true, run: () => store.gotoCut(-1) },
  nextCut: { label: 'nextCut', keys: ['ArrowDown'], repeat: true, run: () => store.gotoCut(1) },

  markIn: { label: 'markIn', icon: BraceOpen, keys: ['KeyI'], run: () => store.markRange('in') },
  markOut: { label: 'markOut', icon: BraceClose, keys: ['KeyO'], run: () => store.markRange('out') },
  markClip: { label: 'markClip', icon: BracePair, keys: ['KeyX'], run: store.markClip },
  gotoIn: { label: 'gotoIn', keys: ['shift+KeyI'], run: () => store.gotoRange('in') },
  gotoOut: { label: 'gotoOut', keys: ['shift+KeyO'], run: () => store.gotoRange('out') },
  clearIn: { label: 'clearIn', keys: ['alt+KeyI'], run: () => store.clearRange('in') },
  clearOut: { label: 'clearOut', keys: ['alt+KeyO'], run: () => store.clearRange('out') },
  clearRange: { label: 'clearRange', icon: X, keys: ['alt+KeyX'], run: clearRangeOrSelection },

  volUp: { label: 'volUp', keys: ['mod+Period'], repeat: true, run: () => store.nudgeVolume(VOLUME_STEP) },
  volDown: { label: 'volDown', keys: ['mod+Comma'], repeat: true, run: () => store.nudgeVolume(-VOLUME_STEP) },
  shuttleLeft: { label: 'shuttleLeft', keys: ['KeyJ'], run: () => store.shuttle('j') },
  shuttleStop: { label: 'shuttleStop', keys: ['KeyK'], run: () => store.shuttle('k') },
  shuttleRight: { label: 'shuttleRight', keys: ['KeyL'], run: () => store.shuttle('l') },

  deleteLeft: {
    label: 'deleteLeft',
    icon: ArrowLeftToLine,
    keys: ['KeyQ'],
    run: () => store.trimToPlayhead('left'),
  },
  deleteRight: {
    label: 'deleteRight',
    icon: ArrowRightToLine,
    keys: ['KeyW'],
    run: () => store.trimToPlayhead('right'),
  },
  duplicate: {
    label: 'duplicate',
    icon: Copy,
    keys: ['mod+KeyD'],
    run: store.duplicateSelection,
    possible: hasPickedClip,
  },
  rippleDelete: { label: 'rippleDelete', keys: ['shift+Backspace', 'shift+Delete'], run: rippleDelete },
  rippleDeleteAll: { label: 'rippleDeleteAll', keys: ['alt+shift+Backspace'], run: store.rippleDeleteAll },
  selectAll: { label: 'selectAll', keys: ['mod+KeyA'], run: store.selectAll },
  moveBack: moveBy(-1, 'moveBack', 'alt+ArrowLeft'),
  moveOn: moveBy(1, 'moveOn', 'alt+ArrowRight'),
  moveFarBack: moveBy(-10, 'moveFar', 'alt+shift+ArrowLeft'),
  moveFarOn: moveBy(10, 'moveFar', 'alt+shift+ArrowRight'),
} satisfies Commands;
