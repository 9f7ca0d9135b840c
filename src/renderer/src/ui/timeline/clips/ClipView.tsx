/** The block that stands for one clip in its track's lane. */

import { Palette, VolumeX } from 'lucide-react';
import { memo, useState } from 'react';
import { isNeutral } from '#shared/color/grade.ts';
import type { TransitionId } from '#shared/motion/transitions.ts';
import type { Clip } from '#shared/project.ts';
import { withNumbersInOrder } from '#shared/text/bidi.ts';
import { hasTransition } from '#shared/timeline/adjacentClips.ts';
import { useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import { clipIcon, clipLabel, speedLabel } from '../../parts/clipNames.ts';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { sheetPercent } from '../Sheet.tsx';
import css from './ClipView.module.css';
import { SoundLine } from './SoundLine.tsx';

type ClipViewProps = {
  clip: Clip;
  /** Of the block, in pixels. */
  height: number;
  selected: boolean;
  /** Its track is locked. */
  locked: boolean;
  /** There is room for its name. */
  named: boolean;
  showsVolume: boolean;
};

/** What lies over the clip's picture, which the lane's canvas shows. Zooming and scrolling don't draw it again. */
export const ClipView = memo(function ClipView(props: ClipViewProps) {
  const { clip, height, selected, locked, named, showsVolume } = props;
  const [near, setNear] = useState(false);
  return (
    <div
      className={css.clip}
      style={{ left: sheetPercent(clip.start), width: sheetPercent(clip.duration) }}
      data-clip-id={clip.id}
      data-selected={selected || undefined}
      data-narrow={!named || undefined}
      data-locked={locked || undefined}
      data-disabled={clip.disabled || undefined}
      onPointerEnter={() => setNear(true)}
      // A press goes on outside the block.
      onPointerLeave={(event) => event.buttons || setNear(false)}
    >
      {named && <Label clip={clip} />}
      {showsVolume && near && <SoundLine clip={clip} height={height} />}
      {clip.transitionIn && <Transition clip={clip} id={clip.transitionIn.id} />}
    </div>
  );
});

function Transition({ clip, id }: { clip: Clip; id: TransitionId }) {
  const t = useT();
  const isSeen = useStore(({ project }) => hasTransition(project, clip));
  return <i className={css.transition} data-resting={!isSeen || undefined} {...tip(t(`tr_${id}`))} />;
}

function NestName({ clip }: { clip: Clip }) {
  const id = clip.nest?.seqId ?? '';
  return useStore(({ project }) =>
    id === project.seqId ? project.seqName : (project.sequences[id]?.name ?? clip.name),
  );
}

const Label = memo(function Label({ clip }: { clip: Clip }) {
  const t = useT();
  const Icon = clipIcon(clip);
  const { kind, color, detached } = clip;
  const nodes = color && color.enabled !== false ? (color.layers?.length ?? 0) : 0;
  const speed = speedLabel(clip);
  return (
    <div className={css.label}>
      <Icon size={12} strokeWidth={2} />
      <bdi>{clip.nest ? <NestName clip={clip} /> : withNumbersInOrder(clipLabel(clip, t))}</bdi>
      {kind !== 'adjust' && !isNeutral(color) && <Palette size={12} strokeWidth={2} />}
      {nodes > 0 && <b title={t('nodeCount')}>{nodes + 1}</b>}
      {speed && <b>{speed}</b>}
      {detached && <VolumeX size={12} strokeWidth={2} />}
    </div>
  );
});
