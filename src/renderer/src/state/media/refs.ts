/**
 * Reference pictures: stills that belong to a project, to be looked at while grading and to pick colours from. New ones
 * are taken from videos and the viewer in `jobs/color/captureRefs.ts`.
 */

import { nanoid } from 'nanoid';
import { create } from 'zustand';
import { extensionOf, STILL_EXTENSIONS } from '#shared/extensions.ts';
import { clamp } from '#shared/numbers.ts';
import type { ReferencePicture } from '#shared/project.ts';
import { api } from '../api.ts';
import { get, isStillOpen } from '../core.ts';
import { edit } from '../history.ts';
import { fileName } from './media.ts';

type RefView = {
  /** The id of the one that is shown. */
  show: string | null;
  /** Beside the viewer, or over the left part of the frame. */
  mode: 'side' | 'split';
  /** Where that part ends, as a share of the frame's width. */
  pos: number;
  /** The next click on it picks a colour. */
  picking: boolean;
  /** The colour box that the colour goes into. */
  target: HTMLInputElement | null;
};

export const useRefs = create<RefView>()(() => ({
  show: null,
  mode: 'side',
  pos: 0.5,
  picking: false,
  target: null,
}));

const VIDEOS = /\.(mp4|mov|m4v|mkv|webm|avi)$/i;

export function isRefFile(path: string): boolean {
  return STILL_EXTENSIONS.includes(extensionOf(path));
}

/** Whether a file is a video, of which reference pictures can be taken. */
export function isRefVideo(path: string): boolean {
  return VIDEOS.test(path);
}

/** Adds the pictures among these files, and returns the ids of all of them, of those known before too. */
export function addRefs(paths: string[]): string[] {
  const pictures = paths.filter(isRefFile);
  const known = new Map(get().project.refs?.map(({ path, id }) => [path, id]));
  const added: ReferencePicture[] = [];
  for (const path of pictures) {
    if (known.has(path)) continue;
    const name = fileName(path).replace(/\.[^.]*$/, '');
    const ref = { id: nanoid(8), path, name };
    known.set(path, ref.id);
    added.push(ref);
  }
  if (added.length > 0)
    edit((draft) => {
      draft.refs = [...(draft.refs ?? []), ...added];
    }, false);
  return pictures.map((path) => known.get(path)!);
}

export async function addRefsWithDialog(): Promise<void> {
  const { project } = get();
  const paths = await api.pickImages(true);
  if (!isStillOpen(project)) return;
  const last = addRefs(paths).at(-1);
  if (last !== undefined) showRef(last);
}

/** Removes a reference picture; its file stays. */
export function removeRef(id: string): void {
  edit((draft) => {
    if (draft.refs) draft.refs = draft.refs.filter((ref) => ref.id !== id);
  }, false);
  if (useRefs.getState().show === id) showRef(null);
}

export function showRef(id: string | null, mode = useRefs.getState().mode): void {
  useRefs.setState({ show: id, mode });
  if (id === null) pickFromRef(false);
}

export function setRefMode(mode: RefView['mode']): void {
  useRefs.setState({ mode });
}

/** How close the line comes to the frame's sides. */
const EDGE = 0.03;

export function setRefPos(pos: number): void {
  useRefs.setState({ pos: clamp(pos, EDGE, 1 - EDGE) });
}

export function shownRef(): ReferencePicture | null {
  const { show } = useRefs.getState();
  return get().project.refs?.find(({ id }) => id === show) ?? null;
}

/** Starts waiting for a click on the shown picture, whose colour goes into `target`, or ends that. */
export function pickFromRef(on: boolean, target: RefView['target'] = null): void {
  const picking = on && shownRef() !== null;
  useRefs.setState({ picking, target: picking ? target : null });
}
