/** Copying how a clip looks and sounds, and pasting that onto other clips. */

import { nanoid } from 'nanoid';
import { gradeCopy } from '#shared/color/nodes.ts';
import { traitsOf } from '#shared/layers/kind.ts';
import type { Clip } from '#shared/project.ts';
import { editWholes, selectedClips } from './clips.ts';

type Attributes = Pick<Clip, 'assetId' | 'transform' | 'volume' | 'text' | 'color'>;

let attributes: Attributes | null = null;

export function copyAttributes(): void {
  const clip = selectedClips()[0];
  if (!clip) return;
  const { assetId, transform, volume, text, color } = clip;
  attributes = { assetId, transform, volume, text, color };
}

export function hasAttributes(): boolean {
  return attributes !== null;
}

export function pasteAttributes(): void {
  if (!attributes) return;
  const { assetId, transform, volume, text, color } = attributes;
  editWholes(selectedClips(), (clip) => {
    const isAdjustment = clip.kind === 'adjust';
    if (clip.kind !== 'audio' && !isAdjustment) clip.transform = transform;
    // A subject that was picked in one file isn't in another one.
    if (color && traitsOf(clip).graded)
      clip.color = clip.assetId === assetId ? color : gradeCopy(color, () => nanoid(8), isAdjustment);
    clip.volume = volume;
    if (clip.text && text) clip.text = { ...text, content: clip.text.content };
  });
}
