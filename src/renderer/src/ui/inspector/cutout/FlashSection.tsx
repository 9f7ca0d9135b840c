/** Short flashes in the shape of the person in a video. */

import { Zap } from 'lucide-react';
import { useState } from 'react';
import type { Flash } from '#shared/layers/person.ts';
import { listClips } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import { PERSON_USE } from '#shared/tracking/mattes.ts';
import { fill, type TextKey, useT } from '#window/i18n/index.ts';
import { addFlashAtPlayhead, flashOnBeats, setFlash, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { ColorField } from '../../parts/controls/ColorField.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { MatteStatus } from '../../parts/panels/JobStatus.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import css from './Cutout.module.css';

/**
 * Flashes are added at the playhead or on beats. Both actions report whether they worked, and a
 * failure becomes a message under the buttons. The settings depend on `clip.flash`, so they appear
 * once the store has put a flash on the clip.
 */
export function FlashSection({ clip }: { clip: Clip }) {
  const t = useT();
  // Looks through the clips of the whole project, since the beats may belong to another clip than
  // this one. The result is a boolean, so this component renders again for it only when the answer
  // flips.
  const hasBeats = useStore(({ project }) => listClips(project.clips).some(({ beats }) => beats));
  // The key of the message for the last attempt, translated on rendering. The next attempt that
  // works sets it back to `null`.
  const [problem, setProblem] = useState<TextKey | null>(null);
  const { id, flash } = clip;
  // `hasBeats` says no more than that some clip has beats. `flashOnBeats` can still fail for this
  // clip, and its result decides whether the message shows.
  const onBeats = (which: 'all' | 'strong') => setProblem(flashOnBeats(id, which) ? null : 'flashNoBeats');
  return (
    <Section title={t('flashTitle')}>
      <div className={css.buttons}>
        <Button icon={Zap} onClick={() => setProblem(addFlashAtPlayhead(id) ? null : 'flashNotHere')}>
          {t('flashAdd')}
        </Button>
        {hasBeats && (
          <>
            <Button onClick={() => onBeats('all')}>{t('flashBeats')}</Button>
            <Button onClick={() => onBeats('strong')}>{t('flashStrong')}</Button>
          </>
        )}
      </div>
      {problem && <Alert>{t(problem)}</Alert>}
      {flash ? <FlashSettings clip={clip} flash={flash} /> : <Note>{t('flashHint')}</Note>}
    </Section>
  );
}

/**
 * The matte status for `PERSON_USE` is shown only when the clip has neither a cutout nor a chroma
 * key. The glow belongs to the outline style, so its slider goes away with 'fill', though the
 * patch for the style doesn't touch the stored glow. Glow is kept as a share, 0.4 showing as 40,
 * while `frames` is stored as the slider gives it, from 1 to 12.
 */
function FlashSettings({ clip, flash }: { clip: Clip; flash: Flash }) {
  const t = useT();
  // Each control sends just the field it changes. Passing `null` instead, as the last button does,
  // takes the flash off the clip and brings the hint back.
  const change = (patch: Partial<Flash>) => setFlash(clip.id, patch);
  return (
    <div className={css.flash}>
      <Note>{fill(t('flashCount'), flash.times.length)}</Note>
      {!clip.cutout && !clip.chroma && <MatteStatus clip={clip} use={PERSON_USE} />}
      <Row end={<ColorField label={t('color')} value={flash.color} onChange={(color) => change({ color })} />}>
        <Chips
          joined
          label={t('flashTitle')}
          chips={[
            { value: 'fill', label: t('flashFill') },
            { value: 'outline', label: t('flashOutline') },
          ]}
          value={flash.style}
          onChange={(style) => change({ style })}
        />
      </Row>
      <Row>
        <Slider
          label={t('flashFrames')}
          min={1}
          max={12}
          value={flash.frames}
          onChange={(frames) => change({ frames })}
        />
      </Row>
      {flash.style === 'outline' && (
        <Row>
          <Slider
            label={t('flashGlow')}
            min={0}
            max={100}
            unit="%"
            value={Math.round(flash.glow * 100)}
            onChange={(v) => change({ glow: v / 100 })}
          />
        </Row>
      )}
      <Button onClick={() => setFlash(clip.id, null)}>{t('flashClear')}</Button>
    </div>
  );
}
