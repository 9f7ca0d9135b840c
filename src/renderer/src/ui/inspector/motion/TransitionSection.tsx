/** The transition from the clip before into this one, across the cut between them. */

import {
  ArrowDown,
  ArrowLeft,
  ArrowRight,
  ArrowUp,
  Ban,
  Droplets,
  type LucideIcon,
  Moon,
  MoveHorizontal,
  RotateCw,
  Sun,
  Zap,
  ZoomIn,
  ZoomOut,
} from 'lucide-react';
import { useState } from 'react';
import { TRANSITION_SPEEDS, TRANSITIONS, type TransitionId } from '#shared/motion/transitions.ts';
import type { Clip } from '#shared/project.ts';
import { clipBefore } from '#shared/timeline/adjacentClips.ts';
import { useT } from '#window/i18n/index.ts';
import { cutsOnTrack, get, setTransitions, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import css from '../LabelledChips.module.css';
import { CutStage } from './CutStage.tsx';
import { usePointedChip } from './PreviewStage.tsx';

const ICONS: Record<TransitionId, LucideIcon> = {
  zoomIn: ZoomIn,
  zoomOut: ZoomOut,
  slideLeft: ArrowLeft,
  slideRight: ArrowRight,
  slideUp: ArrowUp,
  slideDown: ArrowDown,
  spin: RotateCw,
  stretch: MoveHorizontal,
  blur: Droplets,
  glitch: Zap,
  flash: Sun,
  dipBlack: Moon,
};

const SPEEDS = [
  { value: TRANSITION_SPEEDS.fast, label: 'speedFast' },
  { value: TRANSITION_SPEEDS.normal, label: 'speedNormal' },
  { value: TRANSITION_SPEEDS.slow, label: 'speedSlow' },
] as const;

const NONE = 'none';

type Choice = { id: TransitionId | null; duration: number; sound: boolean };

export function TransitionSection({ clip }: { clip: Clip }) {
  const t = useT();
  const [pointed, onPoint] = usePointedChip();
  /** What was chosen last: also where there is no transition, for the next one. */
  const [chosen, setChosen] = useState<Choice>({ id: null, duration: TRANSITION_SPEEDS.normal, sound: true });
  /** The last change that isn't applied yet: its sound may have to be made first. */
  const [putting, setPutting] = useState<Promise<void> | null>(null);
  const [failed, setFailed] = useState(false);
  const meets = useStore(({ project }) => !!clipBefore(project, clip));

  const { transitionIn: placed } = clip;
  const onCut = placed
    ? { id: placed.id, duration: placed.duration, sound: !!placed.soundClip }
    : { ...chosen, id: null };
  const now = putting ? chosen : onCut;
  const put = (change: Partial<Choice>, clips = [clip.id]) => {
    const next = { ...now, ...change };
    setChosen(next);
    if (!now.id && !next.id) return;
    const end: Promise<void> = (putting ?? Promise.resolve())
      .then(() => setTransitions(clips, next.id, next.duration, next.sound))
      .then(
        () => setFailed(false),
        () => setFailed(true),
      )
      .then(() => setPutting((last) => (last === end ? null : last)));
    setPutting(end);
  };

  const shown = TRANSITIONS.find(({ id }) => id === (pointed ?? now.id));
  const caption = shown ? (`tr_${shown.id}` as const) : 'animNone';
  return (
    <Section>
      <Note>{t(meets ? 'transitionHint' : 'transitionNoCut')}</Note>
      <CutStage
        clip={clip}
        id={shown?.id ?? null}
        duration={now.duration}
        pointed={pointed !== null}
        caption={t(caption)}
      />
      <div className={css.moves}>
        <Chips
          label={t('transition')}
          chips={[
            { value: NONE, label: t('animNone'), icon: Ban },
            ...TRANSITIONS.map(({ id }) => ({ value: id, label: t(`tr_${id}`), icon: ICONS[id] })),
          ]}
          value={now.id ?? NONE}
          onChange={(value) => value === now.id || put({ id: value === NONE ? null : value })}
          onPoint={onPoint}
        />
      </div>
      <Chips
        joined
        label={t('speed')}
        chips={SPEEDS.map(({ value, label }) => ({ value, label: t(label) }))}
        value={SPEEDS.find(({ value }) => Math.abs(value - now.duration) < 1e-6)?.value ?? null}
        onChange={(duration) => duration === now.duration || put({ duration })}
      />
      <Check label={t('transitionSound')} checked={now.sound} onChange={(sound) => put({ sound })} />
      {now.id && (
        <Button onClick={() => put({}, cutsOnTrack(get().project, clip.trackId))}>{t('transitionAll')}</Button>
      )}
      {failed && <Alert>{t('transitionSoundFailed')}</Alert>}
    </Section>
  );
}
