/** An adjustment layer: how strongly it changes everything below it. */

import type { Clip } from '#shared/project.ts';
import { timecode } from '#shared/timecode.ts';
import { useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import { ColorPanel } from '../color/ColorPanel.tsx';
import { PropSlider } from '../parts/controls/PropSlider.tsx';
import { Note, Row, Section } from '../parts/panels/Section.tsx';
import css from './Inspector.module.css';
import { MaskSection } from './mask/MaskSection.tsx';

export function AdjustPanel({ clip }: { clip: Clip }) {
  const t = useT();
  const fps = useStore((state) => state.project.fps);
  return (
    <div className={css.panel}>
      <Section>
        <Row label={t('duration')}>
          <span className="ltr">{timecode(clip.duration, fps)}</span>
        </Row>
        <PropSlider clip={clip} prop="opacity" label="intensity" end={null} />
        <Note>{t('adjustHint')}</Note>
      </Section>
      <MaskSection clip={clip} />
      <ColorPanel clip={clip} />
    </div>
  );
}
