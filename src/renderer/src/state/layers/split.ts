/** Split screens: adding them, and what their cells show. */

import {
  EMPTY_CELL,
  fixedLines,
  newSplit,
  type SplitCell,
  type SplitLayout,
  type SplitScreen,
  withLayout,
} from '#shared/layers/split.ts';
import { texts } from '#window/i18n/texts/index.ts';
import { get } from '../core.ts';
import { addOverlay } from '../text/texts.ts';
import { editClip } from '../timeline/clips.ts';
import { changeRecord } from '../timeline/editRecord.ts';

/** The length of a split screen without videos, in seconds. */
const NEW_LENGTH = 6;

/** Adds a split screen as long as its longest video, with the media in its cells in this order. Returns its id. */
export function addSplitClip(layout: SplitLayout = 'h2', media: string[] = []): string {
  const { lang, project } = get();
  const split = newSplit(layout);
  const shown = media.slice(0, split.cells.length).map((id) => project.assets[id]);
  split.cells = split.cells.map((cell, i) => {
    const asset = shown[i];
    return { ...cell, asset: asset && asset.kind !== 'audio' ? asset.id : null };
  });
  const videos = shown.filter((asset) => asset?.kind === 'video');
  const duration = Math.max(0, ...videos.map((asset) => asset?.duration ?? 0)) || NEW_LENGTH;
  return addOverlay(() => ({ name: texts(lang)('splitTitle'), duration, split }));
}

function editSplit(id: string, change: (split: SplitScreen) => SplitScreen, history = true): void {
  editClip(
    id,
    (clip) => {
      if (clip.split) clip.split = change(clip.split);
    },
    history,
  );
}

type SplitLook = Pick<SplitScreen, 'gap' | 'corner' | 'border' | 'borderColor' | 'shadow' | 'sound'>;

export function updateSplit(id: string, patch: Partial<SplitLook>, history = true): void {
  editClip(id, (clip) => changeRecord(clip, 'split', patch), history);
}

export function setSplitLayout(id: string, layout: SplitLayout): void {
  editSplit(id, (split) => withLayout(split, layout));
}

/** Changes a cell. Other media begins as it would in a new cell. */
export function setSplitCell(id: string, index: number, patch: Partial<SplitCell>, history = true): void {
  const change = (cell: SplitCell) => {
    const isOther = patch.asset !== undefined && patch.asset !== cell.asset;
    return { ...cell, ...(isOther && EMPTY_CELL), ...patch };
  };
  editSplit(
    id,
    (split) => ({ ...split, cells: split.cells.map((cell, i) => (i === index ? change(cell) : cell)) }),
    history,
  );
}

/** Moves a dividing line, to a share of the frame; it belongs to a gesture. */
export function setSplitLine(id: string, line: number, value: number): void {
  const moved = ({ layout, lines }: SplitScreen) => fixedLines(layout, fixedLines(layout, lines).with(line, value));
  editSplit(id, (split) => ({ ...split, lines: moved(split) }), false);
}
