/** Where a clip stands in the frame, how big it is, how it is turned and how much of it shows. */

import { CaretsToAxisDashedVertical, Link2, RotateCcw, RotateCwSquare, Unlink2 } from 'lucide-react';
import type { KeyProp } from '#shared/motion/keyframes.ts';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { KeyButton } from '../../parts/controls/KeyButton.tsx';
import { PropNumber, PropSlider } from '../../parts/controls/PropSlider.tsx';
import { Row, Section } from '../../parts/panels/Section.tsx';
import { KeyTools } from './KeyTools.tsx';
import css from './Transform.module.css';

export function TransformSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, transform, keys } = clip;
  const free = transform.uniform === false;
  const height = free ? 'scaleHeight' : 'scale';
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
            <IconButton
              small
              icon={RotateCwSquare}
              label={t('rotate90')}
              data-repeats
              onClick={store.rotateSelection}
            />
            <IconButton small icon={RotateCcw} label={t('reset')} onClick={() => store.resetTransform(id)} />
          </>
        }
      >
        <Point clip={clip} label="position" x="x" y="y" />
        <PropSlider
          clip={clip}
          prop="scale"
          lead={
            <span className={css.lead}>
              {t(height)}
              <IconButton
                small
                icon={free ? Unlink2 : Link2}
                label={t('uniformScale')}
                active={!free}
                onClick={() => store.setUniformScale(id, free)}
              />
            </span>
          }
          label={height}
        />
        {free && <PropSlider clip={clip} prop="scaleW" />}
        <PropSlider clip={clip} prop="rotation" />
        <PropSlider clip={clip} prop="opacity" />
        <Point clip={clip} label="anchorPoint" x="ax" y="ay" />
      </Section>
      {keys && <KeyTools clip={clip} keys={keys} />}
    </>
  );
}

type PointProps = { clip: Clip; label: TextKey; x: KeyProp; y: KeyProp };

function Point({ clip, label, x, y }: PointProps) {
  const t = useT();
  return (
    <Row label={t(label)} end={<KeyButton clip={clip} prop={y} />}>
      <i className={css.axis}>X</i>
      <PropNumber clip={clip} prop={x} />
      <KeyButton clip={clip} prop={x} />
      <i className={css.axis}>Y</i>
      <PropNumber clip={clip} prop={y} />
    </Row>
  );
}
