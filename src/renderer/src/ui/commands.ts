/** Every keyboard shortcut, in one table. Keys are physical, so that they work under an Arabic layout too. */

import { projectDuration } from '#shared/project.ts';
import type { TextKey } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { HEADER_WIDTH, lane } from './timeline/lane.ts';

export type CommandGroup = 'timeline' | 'player' | 'basic';

export type Command = {
  group: CommandGroup;
  label: TextKey;
  /** Holding the key down repeats the action. */
  repeat?: boolean;
} & ({ combo: string; run: () => void } | { gesture: string });

const { get, set } = store;

const ZOOM_STEP = 1.4;
/** Room after the last clip when the timeline is fitted, in pixels. */
const FIT_MARGIN = 60;
const VOLUME_STEP = 0.1;

export function step(frames: number): void {
  const { playhead, project } = get();
  set({ playing: false });
  store.seek(playhead + frames / project.fps);
}

/** Zooms the timeline to the whole sequence. */
export function fitTimeline(): void {
  const duration = projectDuration(get().project);
  const area = lane.current;
  if (duration <= 0 || !area) return;
  store.setZoom((area.clientWidth - HEADER_WIDTH - FIT_MARGIN) / duration);
  area.scrollLeft = 0;
}

function clearRangeOrSelection(): void {
  const { rangeIn, rangeOut } = get().project;
  if (rangeIn == null && rangeOut == null) store.select([]);
  else store.clearRange();
}

function switchPanel(): void {
  set({ binTab: get().binTab === 'media' ? 'text' : 'media' });
}

function deselect(): void {
  const { menu, keySel } = get();
  if (menu) store.closeMenu();
  else if (keySel) set({ keySel: null });
  else store.select([]);
}

export const COMMANDS: readonly Command[] = [
  { group: 'timeline', label: 'split', combo: 'mod+KeyB', run: () => store.splitAtPlayhead() },
  { group: 'timeline', label: 'splitAll', combo: 'mod+shift+KeyB', run: () => store.splitAtPlayhead(true) },
  { group: 'timeline', label: 'selectMode', combo: 'KeyA', run: () => set({ tool: 'select' }) },
  { group: 'timeline', label: 'splitMode', combo: 'KeyB', run: () => set({ tool: 'split' }) },
  { group: 'timeline', label: 'selectLeft', combo: 'BracketLeft', run: () => store.selectSide('left') },
  { group: 'timeline', label: 'selectRight', combo: 'BracketRight', run: () => store.selectSide('right') },
  { group: 'timeline', label: 'magnet', combo: 'KeyP', run: () => set({ magnet: !get().magnet }) },
  { group: 'timeline', label: 'snapping', combo: 'KeyN', run: () => set({ snapping: !get().snapping }) },
  {
    group: 'timeline',
    label: 'zoomIn',
    combo: 'mod+Equal',
    repeat: true,
    run: () => store.setZoom(get().pps * ZOOM_STEP),
  },
  {
    group: 'timeline',
    label: 'zoomOut',
    combo: 'mod+Minus',
    repeat: true,
    run: () => store.setZoom(get().pps / ZOOM_STEP),
  },
  { group: 'timeline', label: 'zoomScroll', gesture: 'mod+Scroll' },
  { group: 'timeline', label: 'hScroll', gesture: 'alt+Scroll' },
  { group: 'timeline', label: 'fitTimeline', combo: 'shift+KeyZ', run: fitTimeline },
  { group: 'timeline', label: 'deactivate', combo: 'KeyV', run: store.toggleDisabled },
  { group: 'timeline', label: 'extractAudio', combo: 'shift+ctrl+KeyS', run: store.toggleDetachAudio },
  { group: 'timeline', label: 'addMarker', combo: 'KeyM', run: store.toggleMarker },
  { group: 'timeline', label: 'nextMarker', combo: 'shift+KeyM', run: () => store.gotoMarker(1) },
  { group: 'timeline', label: 'prevMarker', combo: 'alt+shift+KeyM', run: () => store.gotoMarker(-1) },
  { group: 'timeline', label: 'prevFrame', combo: 'ArrowLeft', repeat: true, run: () => step(-1) },
  { group: 'timeline', label: 'nextFrame', combo: 'ArrowRight', repeat: true, run: () => step(1) },
  { group: 'timeline', label: 'manyFrames', combo: 'shift+ArrowLeft', repeat: true, run: () => step(-10) },
  { group: 'timeline', label: 'manyFrames', combo: 'shift+ArrowRight', repeat: true, run: () => step(10) },
  { group: 'timeline', label: 'firstFrame', combo: 'Home', run: () => store.seek(0) },
  { group: 'timeline', label: 'lastFrame', combo: 'End', run: () => store.seek(projectDuration(get().project)) },
  { group: 'timeline', label: 'prevCut', combo: 'ArrowUp', repeat: true, run: () => store.gotoCut(-1) },
  { group: 'timeline', label: 'nextCut', combo: 'ArrowDown', repeat: true, run: () => store.gotoCut(1) },
  { group: 'timeline', label: 'markIn', combo: 'KeyI', run: () => store.markRange('in') },
  { group: 'timeline', label: 'markOut', combo: 'KeyO', run: () => store.markRange('out') },
  { group: 'timeline', label: 'markClip', combo: 'KeyX', run: store.markClip },
  { group: 'timeline', label: 'gotoIn', combo: 'shift+KeyI', run: () => store.gotoRange('in') },
  { group: 'timeline', label: 'gotoOut', combo: 'shift+KeyO', run: () => store.gotoRange('out') },
  { group: 'timeline', label: 'clearIn', combo: 'alt+KeyI', run: () => store.clearRange('in') },
  { group: 'timeline', label: 'clearOut', combo: 'alt+KeyO', run: () => store.clearRange('out') },
  { group: 'timeline', label: 'clearRange', combo: 'alt+KeyX', run: clearRangeOrSelection },
  {
    group: 'timeline',
    label: 'volUp',
    combo: 'mod+Period',
    repeat: true,
    run: () => store.nudgeVolume(VOLUME_STEP),
  },
  {
    group: 'timeline',
    label: 'volDown',
    combo: 'mod+Comma',
    repeat: true,
    run: () => store.nudgeVolume(-VOLUME_STEP),
  },
  { group: 'timeline', label: 'shuttleLeft', combo: 'KeyJ', run: () => store.shuttle('j') },
  { group: 'timeline', label: 'shuttleStop', combo: 'KeyK', run: () => store.shuttle('k') },
  { group: 'timeline', label: 'shuttleRight', combo: 'KeyL', run: () => store.shuttle('l') },
  { group: 'timeline', label: 'deleteLeft', combo: 'KeyQ', run: () => store.trimToPlayhead('left') },
  { group: 'timeline', label: 'deleteRight', combo: 'KeyW', run: () => store.trimToPlayhead('right') },
  { group: 'timeline', label: 'duplicate', combo: 'mod+KeyD', run: store.duplicateSelection },
  { group: 'timeline', label: 'rippleDelete', combo: 'shift+Backspace', run: () => store.deleteSelection(true) },
  { group: 'timeline', label: 'rippleDeleteAll', combo: 'alt+shift+Backspace', run: store.rippleDeleteAll },
  { group: 'timeline', label: 'selectAll', combo: 'mod+KeyA', run: store.selectAll },
  { group: 'player', label: 'playPause', combo: 'Space', run: store.togglePlay },
  { group: 'basic', label: 'copy', combo: 'mod+KeyC', run: store.copySmart },
  { group: 'basic', label: 'cut', combo: 'mod+KeyX', run: store.cutSelection },
  { group: 'basic', label: 'paste', combo: 'mod+KeyV', run: store.pasteSmart },
  { group: 'basic', label: 'copyAttrs', combo: 'mod+shift+KeyC', run: store.copyAttributes },
  { group: 'basic', label: 'pasteAttrs', combo: 'mod+shift+KeyV', run: store.pasteAttributes },
  { group: 'basic', label: 'delete', combo: 'Backspace', run: store.deleteSmart },
  { group: 'basic', label: 'delete', combo: 'Delete', run: store.deleteSmart },
  { group: 'basic', label: 'undo', combo: 'mod+KeyZ', repeat: true, run: store.undo },
  { group: 'basic', label: 'redo', combo: 'mod+shift+KeyZ', repeat: true, run: store.redo },
  { group: 'basic', label: 'import', combo: 'mod+KeyI', run: store.importWithDialog },
  { group: 'basic', label: 'export', combo: 'mod+KeyE', run: () => set({ exportOpen: true }) },
  {
    group: 'basic',
    label: 'newProject',
    combo: 'mod+KeyN',
    run: () => set({ newProjectOpen: true, projectsOpen: false }),
  },
  { group: 'basic', label: 'save', combo: 'mod+KeyS', run: store.saveQuietly },
  { group: 'basic', label: 'switchPanel', combo: 'Tab', run: switchPanel },
  { group: 'basic', label: 'deselect', combo: 'Escape', run: deselect },
];

const ORDER = ['mod', 'alt', 'shift', 'ctrl'];
/** On macOS "mod" is Command and Control is a key of its own; elsewhere "mod" is Control. */
const MAC = store.api.platform === 'darwin';

type Keys = Pick<KeyboardEvent, 'metaKey' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'code'>;

const KEYPAD: Record<string, string> = { NumpadAdd: 'Equal', NumpadSubtract: 'Minus' };

/** Whether the key is down that turns letters into commands, and picks several things. */
export function modHeld(event: Pick<KeyboardEvent, 'metaKey' | 'ctrlKey'>): boolean {
  return event.metaKey || (!MAC && event.ctrlKey);
}

export function comboOf(event: Keys): string {
  const held = {
    mod: modHeld(event),
    alt: event.altKey,
    shift: event.shiftKey,
    ctrl: MAC && event.ctrlKey,
  };
  const modifiers = Object.entries(held).flatMap(([name, down]) => (down ? name : []));
  return [...modifiers, KEYPAD[event.code] ?? event.code].join('+');
}

/** The combo with its modifiers in their order. */
function normalise(combo: string): string {
  const parts = combo.split('+');
  return [...ORDER.filter((name) => parts.slice(0, -1).includes(name)), parts.at(-1)].join('+');
}

const BY_COMBO = new Map(COMMANDS.flatMap((row) => ('combo' in row ? [[normalise(row.combo), row] as const] : [])));

/** Runs what is bound to a key; true when something is. */
export function runShortcut(event: Keys & Pick<KeyboardEvent, 'repeat'>): boolean {
  const command = BY_COMBO.get(comboOf(event));
  if (!command) return false;
  if (!event.repeat || command.repeat) command.run();
  return true;
}

/** The signs of the keys, the same on every system. */
const SYMBOL: Record<string, string> = {
  mod: '⌘',
  shift: '⇧',
  alt: '⌥',
  ctrl: '⌃',
  Backspace: '⌫',
  Delete: '⌦',
  Escape: 'esc',
  Tab: '⇥',
  ArrowLeft: '←',
  ArrowRight: '→',
  ArrowUp: '↑',
  ArrowDown: '↓',
  Equal: '+',
  Minus: '−',
  Period: '.',
  Comma: ',',
  BracketLeft: '[',
  BracketRight: ']',
};

export function comboLabel(combo: string): string {
  return normalise(combo)
    .split('+')
    .map((part) => SYMBOL[part] ?? part.replace(/^Key/, ''))
    .join(' ');
}

/** The key of a command, as its menus and tooltips show it. */
export function shortcutFor(label: TextKey): string {
  const row = COMMANDS.find((one) => one.label === label && 'combo' in one);
  return row && 'combo' in row ? comboLabel(row.combo) : '';
}
