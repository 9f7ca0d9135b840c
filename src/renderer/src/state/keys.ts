/** Animated values: changing them at the playhead, and editing, copying and shaping their keyframes. */

import { nanoid } from 'nanoid';
import { keyedMask } from '#shared/layers/mask.ts';
import { colourAt, EXTRA } from '#shared/motion/extraProps.ts';
import {
  type CurveShape,
  type Handle,
  handlesOf,
  type Interp,
  KEY_PROPS,
  type Keyframe,
  type KeyProp,
  keyedTransform,
  keyIndexAt,
  keyTime,
  keyTimes,
  keyToTimeline,
  loopTime,
  setInterp,
  transformValue,
  upsertKey,
  valueAt,
  volumeAt,
  withCurve,
  withHandle,
} from '#shared/motion/keyframes.ts';
import { listOf, parseMaskPath, putList } from '#shared/motion/keyPaths.ts';
import { type Clip, clamp, clampToClip, DEFAULT_TRANSFORM, snapToFrame, type Transform } from '#shared/project.ts';
import { plainClip } from '#shared/tracks.ts';
import { copiedLast, copySelection, deleteSelection, editEach, paste } from './clips.ts';
import { get, type KeyRef, seek, set, type UserCurve } from './core.ts';
import { writeJson, writeText } from './storage.ts';

/** The volume line reaches from silence to this level. */
const LOUDEST = 2;

type CopiedKey = {
  prop: string;
  /** Timeline seconds after the earliest copied keyframe. */
  dt: number;
  key: Keyframe;
};

let keyClipboard: CopiedKey[] = [];

export function isKeyProp(path: string): path is KeyProp {
  return KEY_PROPS.some((prop) => prop === path);
}

/** The time nearest to the playhead at which a clip is seen. Panels show its values there, and change them there. */
export function seenTime({ start, duration }: Clip, playhead: number): number {
  return clamp(playhead, start, start + duration);
}

/** The source time that a clip shows there. */
function playheadKey(draft: Clip): number {
  const clip = plainClip(draft);
  return keyTime(clip, seenTime(clip, get().playhead));
}

/** Runs a change on one clip; nothing happens when it is gone. */
export function editClip(id: string, change: (clip: Clip) => void, history = true): void {
  const clip = get().project.clips[id];
  if (clip) editEach([clip], change, history);
}

/** The value that a property shows at timeline time `t`. */
export function propNow(clip: Clip, path: string, t: number): number {
  if (path === 'volume') return volumeAt(clip, t);
  if (isKeyProp(path)) return transformValue(keyedTransform(clip, t), path);
  const masked = parseMaskPath(path);
  if (masked) {
    const mask = clip.masks?.find((one) => one.id === masked.maskId);
    return mask ? keyedMask(clip, mask, t)[masked.prop] : 0;
  }
  const row = EXTRA[path];
  if (!row) return 0;
  const list = listOf(clip, path);
  if (!list?.length) return row.get(clip);
  const s = loopTime(list, keyTime(clip, t), clip.motion?.loop);
  return row.colour ? colourAt(list, s) : valueAt(list, s);
}

/** Sets the value that a property has without keyframes, on a clip being edited. */
export function setStatic(clip: Clip, path: string, v: number): void {
  const masked = parseMaskPath(path);
  if (path === 'volume') clip.volume = Math.max(0, v);
  else if (isKeyProp(path)) clip.transform[path] = v;
  else if (masked) {
    const mask = clip.masks?.find((one) => one.id === masked.maskId);
    if (mask) mask[masked.prop] = v;
  } else EXTRA[path]?.set(clip, v);
}

/** Gives a keyed property a value at the playhead; false when it has no keyframes. */
function keyAtPlayhead(clip: Clip, path: string, v: number): boolean {
  const list = listOf(clip, path);
  if (!list?.length) return false;
  putList(clip, path, upsertKey(list, playheadKey(clip), v, get().project.fps));
  return true;
}

export function updateTransform(id: string, patch: Partial<Transform>, history = true): void {
  editClip(
    id,
    (clip) => {
      const plain = Object.entries(patch).filter(
        ([field, value]) => typeof value !== 'number' || !keyAtPlayhead(clip, field, value),
      );
      Object.assign(clip.transform, Object.fromEntries(plain));
    },
    history,
  );
}

export function setPropValue(id: string, path: string, v: number, history = true): void {
  editClip(id, (clip) => keyAtPlayhead(clip, path, v) || setStatic(clip, path, v), history);
}

export function setVolume(id: string, v: number, history = true): void {
  editClip(
    id,
    (clip) => {
      if (!keyAtPlayhead(clip, 'volume', v)) clip.volume = v;
    },
    history,
  );
}

/**
 * Splits a panel's change to settings that may be keyed: what is keyed gets a keyframe at the playhead, and the rest
 * comes back to be set plainly. `names` gives the keyable fields, `prefix` the first part of their paths.
 */
export function keyedPatch<T extends object>(
  clip: Clip,
  prefix: string,
  patch: T,
  names: Partial<Record<keyof T, string>>,
  toNumber: Partial<Record<keyof T, (value: unknown) => number>> = {},
): Partial<T> {
  const rest: Partial<T> = { ...patch };
  for (const field in patch) {
    const name = names[field];
    if (!name) continue;
    const value = toNumber[field]?.(patch[field]) ?? patch[field];
    if (typeof value === 'number' && Number.isFinite(value) && keyAtPlayhead(clip, `${prefix}.${name}`, value))
      delete rest[field];
  }
  return rest;
}

/** The diamond: adds a keyframe at the playhead, or removes the one there. */
export function toggleKey(id: string, path: string): void {
  const { project, playhead } = get();
  editClip(id, (clip) => {
    const shown = propNow(clip, path, seenTime(clip, playhead));
    const list = listOf(clip, path) ?? [];
    const s = playheadKey(clip);
    const at = keyIndexAt(list, s, project.fps);
    const next = at >= 0 ? list.toSpliced(at, 1) : upsertKey(list, s, shown, project.fps);
    putList(clip, path, next);
    if (!next.length) setStatic(clip, path, shown);
  });
}

/** Gives the transform and volume keyframes at the playhead an ease, or all of them. */
export function setKeyEase(id: string, ease: Keyframe['ease'], everywhere = false): void {
  const { project, playhead } = get();
  editClip(id, (clip) => {
    const s = keyTime(clip, playhead);
    for (const path of [...KEY_PROPS, 'volume']) {
      for (const key of clip.keys?.[path] ?? []) {
        if (everywhere || Math.abs(key.t - s) <= 0.5 / project.fps) key.ease = ease;
      }
    }
  });
}

/** Height of a level on the volume line, 0 at the top; quiet levels get room. */
export function volumeToY(v: number): number {
  return 1 - Math.sqrt(clamp(v, 0, LOUDEST) / LOUDEST);
}

export function yToVolume(y: number): number {
  return Math.round(LOUDEST * (1 - clamp(y, 0, 1)) ** 2 * 1000) / 1000;
}

/** Moves a line without points up or down. */
export function setLineVolume(id: string, v: number): void {
  editClip(id, (clip) => {
    clip.volume = clamp(v, 0, LOUDEST);
  });
}

/** Adds a point to the volume line where it stands at that time; gives the point's index, or −1. */
export function addVolumePoint(id: string, t: number): number {
  const { project } = get();
  const clip = project.clips[id];
  if (!clip) return -1;
  const at = snapToFrame(t, project.fps);
  const s = clampToClip(clip, keyTime(clip, at));
  const list = upsertKey(clip.keys?.volume ?? [], s, volumeAt(clip, at), project.fps, 'linear');
  editClip(id, (draft) => putList(draft, 'volume', list));
  return keyIndexAt(list, s, project.fps);
}

/** Gives points of the volume line new levels; a single point also moves by `shift` timeline seconds. */
export function moveVolumePoints(id: string, indices: number[], values: number[], shift = 0): void {
  const { fps } = get().project;
  editClip(id, (clip) => {
    const list = clip.keys?.volume;
    if (!list) return;
    for (const [n, index] of indices.entries()) {
      const key = list[index];
      if (key) key.v = clamp(values[n] ?? key.v, 0, LOUDEST);
    }
    const only = indices.length === 1 ? indices[0]! : -1;
    const key = list[only];
    if (!key || shift === 0) return;
    const gap = clip.speed / fps;
    const before = list[only - 1];
    const after = list[only + 1];
    const low = before ? before.t + gap : clip.offset;
    const high = after ? after.t - gap : clip.offset + clip.duration * clip.speed;
    key.t = Math.max(low, Math.min(high, key.t + shift * clip.speed));
  });
}

export function removeVolumePoint(id: string, index: number): void {
  editClip(id, (clip) => {
    const list = clip.keys?.volume;
    const key = list?.[index];
    if (!list || !key) return;
    if (list.length === 1) clip.volume = key.v;
    putList(clip, 'volume', list.toSpliced(index, 1));
  });
}

export function setFade(id: string, side: 'in' | 'out', seconds: number): void {
  editClip(id, (clip) => {
    clip[side === 'in' ? 'fadeIn' : 'fadeOut'] = clamp(seconds, 0, clip.duration / 2);
  });
}

/** Width and height scale together, or the width gets a scale of its own. */
export function setUniformScale(id: string, on: boolean): void {
  const { playhead } = get();
  editClip(id, (clip) => {
    if (on) {
      delete clip.transform.uniform;
      delete clip.transform.scaleW;
      putList(clip, 'scaleW', []);
    } else {
      clip.transform.scaleW = keyedTransform(clip, playhead).scale;
      clip.transform.uniform = false;
    }
  });
}

export function resetTransform(id: string): void {
  editClip(id, (clip) => {
    for (const prop of KEY_PROPS) putList(clip, prop, []);
    const { flipH } = clip.transform;
    clip.transform = { ...DEFAULT_TRANSFORM, ...(flipH && { flipH }) };
  });
}

export function sameKey(a: KeyRef, b: KeyRef, fps: number): boolean {
  return a.prop === b.prop && Math.abs(a.t - b.t) <= 0.5 / fps;
}

/** The places of picked keyframes in their lists, by property path. */
export function pickedIn(clip: Clip, refs: KeyRef[], fps: number): Map<string, number[]> {
  const picked = new Map<string, number[]>();
  for (const { prop, t } of refs) {
    const index = keyIndexAt(listOf(clip, prop), t, fps);
    if (index >= 0) picked.set(prop, [...(picked.get(prop) ?? []), index]);
  }
  return picked;
}

/** Picks keyframes of one clip; with `add`, those already picked are let go. */
export function selectKeys(clipId: string, keys: KeyRef[], add = false): void {
  const { keySel, project } = get();
  if (!add) {
    set({ keySel: { clipId, keys } });
    return;
  }
  const before = keySel?.clipId === clipId ? keySel.keys : [];
  const without = (list: KeyRef[], others: KeyRef[]) =>
    list.filter((key) => !others.some((other) => sameKey(key, other, project.fps)));
  const next = [...without(before, keys), ...without(keys, before)];
  set({ keySel: next.length ? { clipId, keys: next } : null });
}

export function toggleKeyRows(on = !get().keyRows): void {
  writeText('zaverel.keyRows', on ? '1' : '0');
  set({ keyRows: on, ...(!on && { keySel: null }) });
}

export function toggleKeyGraph(on = !get().keyGraph): void {
  writeText('zaverel.keyGraph', on ? '1' : '0');
  set({ keyGraph: on, ...(on && { keyRows: true }) });
}

/** The lists of picked keyframes on a clip that was not changed since. */
function editPicked(change: (clip: Clip, path: string, indices: number[], list: Keyframe[]) => void): void {
  const { keySel, project } = get();
  if (!keySel?.keys.length) return;
  editClip(keySel.clipId, (clip) => {
    for (const [path, indices] of pickedIn(clip, keySel.keys, project.fps))
      change(clip, path, indices, listOf(clip, path) ?? []);
  });
}

/**
 * Moves keyframes in time. `from` is the clip as it was when the drag began and `dt` the timeline seconds since, so
 * that keyframes landed on come back when the drag goes on. Gives the keyframes' new names.
 */
export function moveKeysFrom(from: Clip, refs: KeyRef[], dt: number): KeyRef[] {
  const { fps } = get().project;
  const moved: KeyRef[] = [];
  editClip(from.id, (clip) => {
    for (const [path, indices] of pickedIn(from, refs, fps)) {
      const list = listOf(from, path) ?? [];
      const landed = indices.map((index) => {
        const key = list[index]!;
        return { ...key, t: keyTime(from, snapToFrame(keyToTimeline(from, key.t) + dt, fps)) };
      });
      const staying = list.filter((key, index) => !indices.includes(index) && keyIndexAt(landed, key.t, fps) < 0);
      putList(
        clip,
        path,
        [...staying, ...landed].sort((a, b) => a.t - b.t),
      );
      moved.push(...landed.map(({ t }) => ({ prop: path, t })));
    }
  });
  return moved;
}

/** Removes the picked keyframes; a property left without any keeps what it showed at the playhead. */
export function deleteKeys(): void {
  const { playhead } = get();
  editPicked((clip, path, indices, list) => {
    const shown = propNow(clip, path, seenTime(clip, playhead));
    const left = list.filter((_, index) => !indices.includes(index));
    putList(clip, path, left);
    if (!left.length) setStatic(clip, path, shown);
  });
  set({ keySel: null });
}

export function setKeysInterp(mode: Interp): void {
  editPicked((clip, path, indices, list) => putList(clip, path, setInterp(list, indices, mode)));
}

/** Gives the stretch after each picked keyframe a shape. */
export function applyCurve(curve: CurveShape): void {
  editPicked((clip, path, indices, list) => {
    const shaped = indices.toSorted((a, b) => a - b).reduce((keys, index) => withCurve(keys, index, curve), list);
    putList(clip, path, shaped);
  });
}

export function setKeyHandle(clipId: string, path: string, index: number, side: 'out' | 'in', h: Handle): void {
  editClip(clipId, (clip) => putList(clip, path, withHandle(listOf(clip, path) ?? [], index, side, h)));
}

/** Moves one keyframe to a value, and to a timeline time between its neighbours; gives its new name. */
export function setKeyPoint(clipId: string, path: string, index: number, v: number, tl?: number): KeyRef | null {
  const { project } = get();
  const clip = project.clips[clipId];
  const list = clip && listOf(clip, path);
  const key = list?.[index];
  if (!clip || !list || !key) return null;
  const frame = 1 / project.fps;
  const edge = (other: Keyframe | undefined, by: number) => (other ? keyToTimeline(clip, other.t) + by : undefined);
  const low = edge(list[index - 1], frame) ?? Number.NEGATIVE_INFINITY;
  const high = edge(list[index + 1], -frame) ?? Number.POSITIVE_INFINITY;
  const t = tl === undefined ? key.t : keyTime(clip, snapToFrame(Math.max(low, Math.min(high, tl)), project.fps));
  editClip(clipId, (draft) => putList(draft, path, list.with(index, { ...key, v, t })));
  return { prop: path, t };
}

/** Moves the playhead to the clip's next (`dir` > 0) or previous key time. */
export function jumpToKey(id: string, dir: number): void {
  const { project, playhead } = get();
  const clip = project.clips[id];
  if (!clip?.keys) return;
  const s = keyTime(clip, playhead);
  const half = 0.5 / project.fps;
  const times = keyTimes(clip.keys, project.fps);
  const target = dir > 0 ? times.find((t) => t > s + half) : times.findLast((t) => t < s - half);
  if (target !== undefined) seek(keyToTimeline(clip, target));
}

export function copyKeys(): void {
  const { keySel, project } = get();
  const clip = keySel && project.clips[keySel.clipId];
  if (!clip || !keySel.keys.length) return;
  const keys = [...pickedIn(clip, keySel.keys, project.fps)].flatMap(([prop, indices]) =>
    indices.map((index) => {
      const key = listOf(clip, prop)![index]!;
      return { prop, key, at: keyToTimeline(clip, key.t) };
    }),
  );
  const first = Math.min(...keys.map((key) => key.at));
  keyClipboard = keys.map(({ prop, key, at }) => ({ prop, key, dt: at - first }));
  copiedLast.kind = 'keys';
}

function takesKeys(clip: Clip, path: string): boolean {
  if (path === 'volume') return clip.kind === 'audio' || clip.kind === 'video';
  const masked = parseMaskPath(path);
  if (masked) return clip.masks?.some((mask) => mask.id === masked.maskId) ?? false;
  return isKeyProp(path) ? clip.kind !== 'audio' : (EXTRA[path]?.has(clip) ?? false);
}

/** Pastes keyframes at the playhead onto the first selected clip, as far as it can take them. */
export function pasteKeys(): void {
  const { selection, project, playhead } = get();
  const target = project.clips[selection[0] ?? ''];
  const taken = target ? keyClipboard.filter(({ prop }) => takesKeys(target, prop)) : [];
  if (!target || !taken.length) return;
  const pasted = taken.map(({ prop, dt, key }) => ({
    prop,
    key: { ...key, t: keyTime(target, snapToFrame(playhead + dt, project.fps)) },
  }));
  editClip(target.id, (clip) => {
    for (const { prop, key } of pasted) {
      const others = (listOf(clip, prop) ?? []).filter((other) => Math.abs(other.t - key.t) > 0.5 / project.fps);
      putList(
        clip,
        prop,
        [...others, key].sort((a, b) => a.t - b.t),
      );
    }
  });
  selectKeys(
    target.id,
    pasted.map(({ prop, key }) => ({ prop, t: key.t })),
  );
}

/** Copies the picked keyframes, or else the selected clips. */
export function copySmart(): void {
  if (get().keySel?.keys.length) copyKeys();
  else copySelection();
}

export function pasteSmart(): void {
  if (copiedLast.kind === 'keys' && keyClipboard.length && get().selection.length === 1) pasteKeys();
  else paste();
}

export function deleteSmart(): void {
  if (get().keySel?.keys.length) deleteKeys();
  else deleteSelection();
}

export function keepCurves(list: UserCurve[]): void {
  writeJson('zaverel.myCurves', list);
  set({ myCurves: list });
}

/** Keeps the curve of the first picked keyframe that has one; false when none has. */
export function saveMyCurve(name: string): boolean {
  const { keySel, project, myCurves, lang } = get();
  const clip = keySel && project.clips[keySel.clipId];
  if (!clip) return false;
  for (const [path, indices] of pickedIn(clip, keySel.keys, project.fps)) {
    for (const index of indices) {
      const bez = handlesOf(listOf(clip, path) ?? [], index);
      if (!bez) continue;
      const fallback = `${lang === 'en' ? 'My curve' : 'منحنى'} ${myCurves.length + 1}`;
      keepCurves([...myCurves, { id: nanoid(8), name: name.trim() || fallback, bez }]);
      return true;
    }
  }
  return false;
}

export function removeMyCurve(id: string): void {
  keepCurves(get().myCurves.filter((curve) => curve.id !== id));
}
