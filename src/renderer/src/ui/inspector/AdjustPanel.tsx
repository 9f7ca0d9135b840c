/** An adjustment layer: how strongly it changes everything below it. */

import type { Clip } from '#shared/project.ts';
import { timecode } from '#shared/timecode.ts';
import { useT } from '#window/i18n/index.ts';
import { updateTransform, useStore } from '#window/state/store.ts';
import { ColorPanel } from '../color/ColorPanel.tsx';
import { usePropNow } from '../parts/now.ts';
import { Slider } from '../parts/Scrub.tsx';
import { Note, Row, Section } from '../parts/Section.tsx';
import css from './Inspector.module.css';
import { MaskSection } from './mask/MaskSection.tsx';

export function AdjustPanel({ clip }: { clip: Clip }) {
  const t = useT();
  const fps = useStore((state) => state.project.fps);
  const opacity = usePropNow(clip, 'opacity');
  return (
    <div className={css.panel}>
      <Section>
        <Row label={t('duration')}>
          <span className="ltr">{timecode(clip.duration, fps)}</span>
        </Row>
        <Row>
          <Slider
            label={t('intensity')}
            min={0}
            max={100}
            unit="%"
            value={Math.round(opacity * 100)}
            onChange={(v) => updateTransform(clip.id, { opacity: v / 100 }, false)}
          />
        </Row>
        <Note>{t('adjustHint')}</Note>
      </Section>
      <MaskSection clip={clip} />
      <ColorPanel clip={clip} />
    </div>
  );
}
