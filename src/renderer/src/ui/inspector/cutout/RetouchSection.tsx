/** Changing a face: its eyes, teeth, lips, jaw and nose. */

import { LIP_COLORS, RETOUCH_AMOUNTS, type Retouch, retouchOn } from '#shared/layers/retouch.ts';
import type { Clip } from '#shared/project.ts';
import { trackJobKey } from '#shared/tracking/neededTracks.ts';
import { fill, useT } from '#window/i18n/index.ts';
import { setRetouch, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import css from './Retouch.module.css';

/**
 * A clip without `retouch` shows every amount as 0, and moving any slider sends a patch with that
 * one field, 35 becoming 0.35. The button that turns it off depends on `retouch` being there and
 * not on `retouchOn`, so settings that have no effect can be removed too.
 */
export function RetouchSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, assetId = '', retouch } = clip;
  return (
    <Section title={t('rtTitle')}>
      {retouchOn(retouch) ? <Reading assetId={assetId} track={retouch.track} /> : <Note>{t('rtHint')}</Note>}
      {RETOUCH_AMOUNTS.map((amount) => (
        <Row key={amount}>
          <Slider
            label={t(`rt_${amount}`)}
            min={0}
            max={100}
            unit="%"
            value={Math.round((retouch?.[amount] ?? 0) * 100)}
            onChange={(v) => setRetouch(id, { [amount]: v / 100 }, false)}
          />
        </Row>
      ))}
      <LipColors id={id} chosen={retouch?.lipColor} />
      {retouch && <Button onClick={() => setRetouch(id, null)}>{t('rtOff')}</Button>}
    </Section>
  );
}

/** How far the face has been found in the video. */
function Reading({ assetId, track }: { assetId: string; track: string }) {
  const t = useT();
  const asset = useStore(({ project }) => project.assets[assetId]);
  // The key joins asset and track, so the progress belongs to this track and not to other tracks
  // of the same video.
  const job = useStore(({ trackJobs }) => trackJobs[trackJobKey(assetId, track)]);
  // An error comes before everything else. The comparison is with `undefined`, so any error string
  // counts, and 'no-face' gets a message of its own.
  if (job?.error !== undefined) return <Alert>{t(job.error === 'no-face' ? 'rtNoFace' : 'rtFailed')}</Alert>;
  // A job goes before a stored track: while one exists, the face isn't reported as ready. This
  // check stands before the one for a missing file, because a track that has been found remains
  // ready when the video is gone.
  if (!job && asset?.tracks?.[track]) return <Note>{t('rtReady')}</Note>;
  if (asset?.missing) return <Alert>{t('missing')}</Alert>;
  // Also covers the time before a job exists, which reads as 0. A progress of 0.427 is shown as
  // 43.
  return <Note>{fill(t('rtReading'), Math.round(100 * (job?.progress ?? 0)))}</Note>;
}

/**
 * A button is marked when its colour equals the stored string exactly, so a colour that isn't in
 * `LIP_COLORS` leaves them all unmarked. The buttons have no text, which is why the label for
 * screen readers names the colour.
 */
function LipColors({ id, chosen }: { id: string; chosen: Retouch['lipColor'] | undefined }) {
  const t = useT();
  return (
    <Row label={t('rtLipColor')}>
      {LIP_COLORS.map((color) => (
        <button
          key={color}
          type="button"
          className={css.color}
          style={{ background: color }}
          aria-label={`${t('rtLipColor')} ${color}`}
          aria-pressed={color === chosen}
          onClick={() => setRetouch(id, { lipColor: color })}
        />
      ))}
    </Row>
  );
}
