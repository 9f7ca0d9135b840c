/** The photo frame of a picture or video. */

import { FRAME_ENTERS, FRAME_STYLES, type PhotoFrame } from '#shared/layers/photoFrame.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { setPhotoFrame } from '#window/state/store.ts';
import { Swatches } from '../inspector/text/Swatches.tsx';
import { Chips } from '../parts/controls/Chips.tsx';
import { Slider } from '../parts/controls/Scrub.tsx';
import { useTyping } from '../parts/input/gestures.ts';
import { Row, Section } from '../parts/panels/Section.tsx';
import css from './PhotoFrame.module.css';

/**
 * Ready colours for the frame, handed to `Swatches` in this order.
 */
const COLORS = ['#ffffff', '#fbfaf6', '#f6f1e6', '#16171c', '#7b5cff', '#ff4f8b', '#ffd400'];

/**
 * The chip `none` is no frame style but stands for the absence of a frame: a clip without one
 * shows it as chosen, and choosing it hands `null` to the store instead of a patch. The settings
 * are mounted only while the clip has a frame, so `Settings` can read its fields without checks.
 */
export function PhotoFrameSection({ clip: { id, frame } }: { clip: Clip }) {
  const t = useT();
  return (
    <>
      <Section title={t('frameTitle')}>
        <Chips
          label={t('frameTitle')}
          chips={[
            { value: 'none', label: t('frameNone') },
            ...FRAME_STYLES.map((style) => ({ value: style, label: t(`frame_${style}`) })),
          ]}
          value={frame?.style ?? 'none'}
          onChange={(style) => setPhotoFrame([id], style === 'none' ? null : { style })}
        />
      </Section>
      {frame && <Settings id={id} frame={frame} />}
    </>
  );
}

function Settings({ id, frame }: { id: string; frame: PhotoFrame }) {
  const t = useT();
  // Each change of the caption passes through `change`, and leaving the field calls `stop`, which
  // marks the typing as over. The other controls call `put` directly.
  const { change, stop } = useTyping();
  // Each control passes just the field that it edits, such as `{ tilt: 2.5 }`, and never the whole
  // frame. A new control should do the same, so that it doesn't write back older values of the
  // other fields.
  const put = (patch: Partial<PhotoFrame>) => setPhotoFrame([id], patch);
  return (
    <>
      <Section>
        {frame.style === 'polaroid' && (
          <Row label={t('frameCaption')}>
            <input
              type="text"
              className={css.caption}
              dir="auto"
              aria-label={t('frameCaption')}
              value={frame.caption}
              onChange={(event) => change(() => put({ caption: event.currentTarget.value }))}
              onBlur={stop}
            />
          </Row>
        )}
        <Row>
          <Slider
            label={t('frameTilt')}
            min={-15}
            max={15}
            step={0.5}
            unit="°"
            value={frame.tilt}
            onChange={(tilt) => put({ tilt })}
          />
        </Row>
      </Section>
      <Section title={t('frameColor')}>
        <Swatches label={t('frameColor')} ready={COLORS} value={frame.color} onPick={(color) => put({ color })} />
      </Section>
      <Section title={t('frameEnter')}>
        <Chips
          label={t('frameEnter')}
          chips={FRAME_ENTERS.map((enter) => ({ value: enter, label: t(`frameEnter_${enter}`) }))}
          value={frame.enter}
          onChange={(enter) => put({ enter })}
        />
      </Section>
    </>
  );
}
