/** Where a clip stands in the frame, how big it is, how it is turned and how much of it shows. */

import { CaretsToAxisDashedVertical, Link2, RotateCcw, RotateCwSquare, Unlink2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { seenAt } from '#shared/motion/clipTime.ts';
import type { KeyProp } from '#shared/motion/keyframes.ts';
import type { Clip } from '#shared/project.ts';
import { preview } from '#window/engine/preview.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { IconButton } from '../../parts/Button.tsx';
import { KeyButton } from '../../parts/KeyButton.tsx';
import { usePropNow } from '../../parts/now.ts';
import { digitsOf, tidy } from '../../parts/numbers.ts';
import { Scrub, Slider } from '../../parts/Scrub.tsx';
import { Row, Section } from '../../parts/Section.tsx';
import { KeyTools } from './KeyTools.tsx';
import css from './Transform.module.css';

const { useStore } = store;

export function TransformSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, transform, keys } = clip;
  const free = transform.uniform === false;
  return (
    <>
      <Section
        title={t('transform')}
        tools={
          <>
            <IconButton
              small
              icon={CaretsToAxisDashedVertical}
              label={t('mirror')}
              active={!!transform.flipH}
              onClick={store.mirrorSelection}
            />
            <IconButton small icon={RotateCwSquare} label={t('rotate90')} onClick={store.rotateSelection} />
            <IconButton small icon={RotateCcw} label={t('reset')} onClick={() => store.resetTransform(id)} />
          </>
        }
      >
        <Position clip={clip} />
        <PropSlider
          clip={clip}
          prop="scale"
          label={free ? 'scaleHeight' : 'scale'}
          beside={
            <IconButton
              small
              icon={free ? Unlink2 : Link2}
              label={t('uniformScale')}
              active={!free}
              onClick={() => store.setUniformScale(id, free)}
            />
          }
          {...SCALE}
        />
        {free && <PropSlider clip={clip} prop="scaleW" label="scaleWidth" {...SCALE} />}
        <PropSlider clip={clip} prop="rotation" label="rotation" {...ROTATION} />
        <PropSlider clip={clip} prop="opacity" label="opacity" {...OPACITY} />
        <Anchor clip={clip} />
      </Section>
      {keys && <KeyTools clip={clip} keys={keys} />}
    </>
  );
}

type Range = {
  min: number;
  max: number;
  hardMax?: number;
  step: number;
  unit: string;
  /** From the stored value to the shown one. */
  times: number;
};

const SCALE: Range = { min: 1, max: 400, hardMax: 2000, step: 0.1, unit: '%', times: 100 };
const ROTATION: Range = { min: -180, max: 180, hardMax: 3600, step: 0.1, unit: '°', times: 1 };
const OPACITY: Range = { min: 0, max: 100, step: 1, unit: '%', times: 100 };

type PropProps = { clip: Clip; prop: KeyProp; label: TextKey };

type PropSliderProps = PropProps & Range & { beside?: ReactNode };

function PropSlider({ clip, prop, label, times, beside, ...range }: PropSliderProps) {
  const t = useT();
  const now = usePropNow(clip, prop);
  return (
    <Row end={<KeyButton clip={clip} prop={prop} />}>
      <Slider
        label={t(label)}
        lead={
          beside && (
            <span className={css.lead}>
              {t(label)}
              {beside}
            </span>
          )
        }
        value={tidy(now * times, digitsOf(range.step))}
        onChange={(v) => store.setPropValue(clip.id, prop, v / times, false)}
        {...range}
      />
    </Row>
  );
}

type FromEdgeProps = PropProps & { axis: 'X' | 'Y'; half: number };

/** A number counted from the left or top edge of something whose middle is 0. */
function FromEdge({ clip, prop, label, axis, half }: FromEdgeProps) {
  const t = useT();
  const now = usePropNow(clip, prop);
  return (
    <>
      <i className={css.axis}>{axis}</i>
      <Scrub label={t(label)} value={half + now} onChange={(v) => store.setPropValue(clip.id, prop, v - half)} />
    </>
  );
}

function Position({ clip }: { clip: Clip }) {
  const t = useT();
  const width = useStore((state) => state.project.width);
  const height = useStore((state) => state.project.height);
  return (
    <Row label={t('position')} end={<KeyButton clip={clip} prop="y" />}>
      <FromEdge clip={clip} prop="x" label="kfX" axis="X" half={width / 2} />
      <KeyButton clip={clip} prop="x" />
      <FromEdge clip={clip} prop="y" label="kfY" axis="Y" half={height / 2} />
    </Row>
  );
}

function Anchor({ clip }: { clip: Clip }) {
  const t = useT();
  const { width, height } = useStore(
    useShallow((state) => {
      const size = preview.layerSize(state.project, seenAt(clip, state.playhead));
      return { width: size.width, height: size.height };
    }),
  );
  return (
    <Row label={t('anchorPoint')} end={<KeyButton clip={clip} prop="ay" />}>
      <FromEdge clip={clip} prop="ax" label="kfAx" axis="X" half={width / 2} />
      <KeyButton clip={clip} prop="ax" />
      <FromEdge clip={clip} prop="ay" label="kfAy" axis="Y" half={height / 2} />
    </Row>
  );
}
