/** How a clip comes in and how it leaves, without keyframes. */

import { useState } from 'react';
import { layerKind, traitsOf } from '#shared/layers/kind.ts';
import { ANIM_PRESETS, type AnimSlot, animPreset, isReveal, REVEAL_DIRS, revealLook } from '#shared/motion/anims.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { animatedPart, setClipAnim, useStore } from '#window/state/store.ts';
import { Chips } from '../../parts/controls/Chips.tsx';
import { secondsText } from '../../parts/controls/numbers.ts';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { LabelledChips } from '../LabelledChips.tsx';
import { AnimStage } from './AnimStage.tsx';
import { usePointedChip } from './PreviewStage.tsx';

/** Seconds. */
const FIRST_LENGTH = 0.6;
const SHORTEST = 0.2;
const LONGEST = 3;

const NONE = 'none';

const SIDES = { in: 'animIn', out: 'animOut' } as const;
type Side = keyof typeof SIDES;

/** The animations of whole clips, or those of a text's lines, words and letters. */
function idsOf(kind: 'block' | 'parts') {
  return ANIM_PRESETS.filter((preset) => preset.kind === kind).map(({ id }) => id);
}

const WHOLE = idsOf('block');
const PARTS = idsOf('parts');

export function AnimSection({ clip }: { clip: Clip }) {
  const t = useT();
  const [side, setSide] = useState<Side>('in');
  const [pointed, onPoint] = usePointedChip();
  const { id, duration } = clip;
  const anim = {
    in: useStore(({ project }) => animatedPart(project, clip, 'in').anim?.in),
    out: useStore(({ project }) => animatedPart(project, clip, 'out').anim?.out),
  };
  const slot = anim[side];
  const write = (next: AnimSlot | null) => setClipAnim(id, side, next);

  const shown = animPreset(pointed ?? slot?.id ?? '');
  const longest = Math.min(LONGEST, duration);
  const picking = {
    value: slot?.id ?? NONE,
    onChange: (picked: string) =>
      write(picked === NONE ? null : { id: picked, duration: slot?.duration ?? FIRST_LENGTH }),
    onPoint,
  };
  const named = (ids: typeof WHOLE) => ids.map((value) => ({ value, label: t(`anim_${value}`) }));
  return (
    <Section title={t('animation')}>
      <Chips
        joined
        label={t('animation')}
        chips={(['in', 'out'] as const).map((value) => ({
          value,
          label: `${t(SIDES[value])}${anim[value] ? ' •' : ''}`,
        }))}
        value={side}
        onChange={setSide}
      />
      <AnimStage
        clip={clip}
        id={shown?.id ?? null}
        out={side === 'out'}
        pointed={pointed !== null}
        caption={shown ? `${t(SIDES[side])}: ${t(`anim_${shown.id}`)}` : t(pointed ? 'animNone' : 'animHover')}
      />
      <LabelledChips
        label={t('animWhole')}
        chips={[{ value: NONE, label: t('animNone') }, ...named(WHOLE)]}
        {...picking}
      />
      {/* Words along a curve or round a person are drawn in one piece. */}
      {layerKind(clip) === 'text' && !clip.textPath && !clip.ring && (
        <LabelledChips label={t('animTextOnly')} chips={named(PARTS)} {...picking} />
      )}
      {slot && longest > SHORTEST && (
        <Row>
          <Slider
            label={t('animLength')}
            min={SHORTEST}
            max={longest}
            step={0.05}
            value={Math.min(slot.duration, longest)}
            display={secondsText}
            onChange={(v) => write({ ...slot, duration: v })}
          />
        </Row>
      )}
      {slot && isReveal(slot.id) && <RevealOptions clip={clip} slot={slot} onChange={write} />}
    </Section>
  );
}

type RevealOptionsProps = { clip: Clip; slot: AnimSlot; onChange: (slot: AnimSlot) => void };

function RevealOptions({ clip, slot, onChange }: RevealOptionsProps) {
  const t = useT();
  const { cell, dir, soft } = revealLook(slot);
  return (
    <>
      <Row>
        <Slider
          label={t('revealCell')}
          min={1}
          max={25}
          step={0.5}
          value={cell * 100}
          display={(v) => `${Math.round(v)}%`}
          onChange={(v) => onChange({ ...slot, cell: v / 100 })}
        />
      </Row>
      {slot.id === 'pixels' && (
        <>
          <LabelledChips
            label={t('revealFrom')}
            chips={REVEAL_DIRS.map((value) => ({ value, label: t(`revealDir_${value}`) }))}
            value={dir}
            onChange={(value) => onChange({ ...slot, dir: value })}
          />
          <Row>
            <Slider
              label={t('revealSoft')}
              min={0}
              max={100}
              step={5}
              unit="%"
              value={soft * 100}
              onChange={(v) => onChange({ ...slot, soft: v / 100 })}
            />
          </Row>
        </>
      )}
      {!traitsOf(clip).flat && <Note>{t('revealFadeNote')}</Note>}
    </>
  );
}
