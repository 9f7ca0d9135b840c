/** Removing the background of a video or picture. */

import { useEffect, useState } from 'react';
import type { Clip } from '#shared/project.ts';
import { type Cutout, FLAT_TOLERANCE, type MatteKind } from '#shared/tracking/mattes.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { get, set, setCutout, updateCutout, useStore } from '#window/state/store.ts';
import { Check } from '../../parts/controls/Check.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { useTyping } from '../../parts/input/gestures.ts';
import { MatteStatus } from '../../parts/panels/JobStatus.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { CutBrush } from './CutBrush.tsx';
import { SavePng } from './SavePng.tsx';

/**
 * 'none' is no kind of matte. It stands for a clip without a cutout, and `choose` turns it into
 * `null` before it reaches the store.
 */
type Choice = MatteKind | 'none';

/**
 * The order here is the order of the chips. Entries with `ofPictures` are left out for anything
 * but images, and 'object' has a condition of its own in the filter. Labels are keys and not
 * texts, because `t` exists only inside a component.
 */
const CHOICES: readonly { value: Choice; label: TextKey; hint?: TextKey; ofPictures?: true }[] = [
  { value: 'none', label: 'shapeNone' },
  { value: 'auto', label: 'cutAuto', hint: 'cutAutoHint', ofPictures: true },
  { value: 'person', label: 'smartPerson' },
  { value: 'subject', label: 'cutSubject' },
  { value: 'flat', label: 'cutFlat', hint: 'cutFlatHint', ofPictures: true },
  { value: 'object', label: 'smartObject' },
];

/**
 * The chosen chip comes from the clip's cutout, except while an object is being pointed at: then
 * 'object' is marked although the clip may have no cutout yet. The settings appear as soon as
 * there is a cutout, whichever kind it is.
 */
export function CutoutSection({ clip }: { clip: Clip }) {
  const t = useT();
  // `pickingObject` names the purpose of the pointing, so a value other than 'cutout' doesn't
  // count as pointing for this section.
  const isPointing = useStore((state) => state.pickingObject === 'cutout');
  const canPoint = useStore((state) => state.clickObject);
  const { id, cutout } = clip;
  const kind = cutout?.kind;

  const chips = CHOICES.filter(({ value, ofPictures }) => {
    // A clip that is already cut by object keeps this chip even when pointing isn't possible, as
    // otherwise no chip would be marked for it. With `canPoint` false, a clip of kind 'object'
    // shows the chip and one of kind 'person' doesn't.
    if (value === 'object') return canPoint || kind === 'object';
    return !ofPictures || clip.kind === 'image';
  }).map(({ value, label, hint }) => ({ value, label: t(label), hint: hint && t(hint) }));
  const choose = (choice: Choice) => {
    // This choice doesn't write a cutout by itself. It switches the pointing on and stops
    // playback, or switches the pointing off if it is on already. The other choices go to the clip
    // at once.
    if (choice === 'object') set({ pickingObject: get().pickingObject ? null : 'cutout', playing: false });
    else setCutout(id, choice === 'none' ? null : choice);
  };
  return (
    <Section title={t('removeBg')}>
      <Chips label={t('removeBg')} chips={chips} value={isPointing ? 'object' : (kind ?? 'none')} onChange={choose} />
      {isPointing && <Note>{t('objectHintActive')}</Note>}
      {!isPointing && !cutout && <Note>{t('removeBgHint')}</Note>}
      {cutout && <Settings clip={clip} cutout={cutout} />}
    </Section>
  );
}

type SettingsProps = { clip: Clip; cutout: Cutout };

/**
 * Shared by all kinds of cutout. The brush and the saving are for pictures, the tolerance for
 * 'flat', and the clean edge for every kind but 'flat'. The edge runs from -100 to 100 and is kept
 * as -1 to 1, so -25 on the slider is stored as -0.25.
 */
function Settings({ clip, cutout }: SettingsProps) {
  const t = useT();
  const { id } = clip;
  // The defaults are for cutouts that lack these fields: the edge counts as cleaned and the matte
  // as not inverted.
  const { shrink, feather, cleanEdge = true, invert = false } = cutout;
  const isPicture = clip.kind === 'image';
  return (
    <>
      <MatteStatus clip={clip} use={cutout} />
      {isPicture && <CutBrush clip={clip} />}
      {cutout.kind === 'flat' && <FlatSettings clip={clip} cutout={cutout} />}
      <Row>
        <Slider
          label={t('matteEdge')}
          min={-100}
          max={100}
          value={Math.round(shrink * 100)}
          onChange={(v) => updateCutout(id, { shrink: v / 100 })}
        />
      </Row>
      <Row>
        <Slider
          label={t('feather')}
          min={0}
          max={100}
          value={Math.round(feather * 100)}
          onChange={(v) => updateCutout(id, { feather: v / 100 })}
        />
      </Row>
      {cutout.kind !== 'flat' && (
        <Check
          label={t('cutCleanEdge')}
          checked={cleanEdge}
          onChange={(on) => updateCutout(id, { cleanEdge: on }, true)}
        />
      )}
      <Check label={t('cutInvert')} checked={invert} onChange={(on) => updateCutout(id, { invert: on }, true)} />
      {isPicture && <SavePng clip={clip} />}
    </>
  );
}

/** A value that was set by keys is used after so long without another key, in milliseconds. */
const REST = 600;

/** Each tolerance needs a matte of its own, so one is made only for the value that the slider is left at. */
function FlatSettings({ clip: { id }, cutout: { tolerance = FLAT_TOLERANCE, inner = true } }: SettingsProps) {
  const t = useT();
  // The value under the user's hand, in whole percent, or `null` when nothing waits to be stored.
  // While it is set, the slider shows it instead of the stored tolerance.
  const [moved, setMoved] = useState<number | null>(null);
  const { change, stop } = useTyping();
  // Runs anew for each value of `moved`, so `apply` closes over the latest one, and the cleanup
  // has by then removed the listeners and the timer of the value before. With nothing waiting, no
  // listeners are set.
  useEffect(() => {
    if (moved === null) return;
    const listeners = new AbortController();
    const { signal } = listeners;
    let resting: ReturnType<typeof setTimeout> | undefined;
    // A slider left at 35 stores a tolerance of 0.35. Resetting `moved` hands the display back to
    // the stored value and, through the cleanup, takes the listeners away, so one value isn't
    // applied twice.
    const apply = () => {
      change(() => updateCutout(id, { tolerance: moved / 100 }, true));
      setMoved(null);
    };
    // Letting go of the pointer or losing the focus means that the user is done, so the value is
    // applied without waiting. `stop` is called here and not after a rest between keys.
    const leave = () => {
      apply();
      stop();
    };
    // Each released key starts the wait over. With releases at 0 and 400 ms the value is applied
    // once, at 1000 ms. Escape drops the waiting value, and the slider falls back to the stored
    // tolerance.
    const keyUp = ({ key }: KeyboardEvent) => {
      clearTimeout(resting);
      if (key === 'Escape') setMoved(null);
      else resting = setTimeout(apply, REST);
    };
    // The listeners are on the window, so a pointer released outside the slider is noticed too.
    addEventListener('pointerup', leave, { signal });
    addEventListener('focusout', leave, { signal });
    addEventListener('keyup', keyUp, { signal });
    return () => {
      listeners.abort();
      // Aborting removes the listeners but not the timer. If it stayed, an older value could still
      // be stored after a newer one, or after the section has gone.
      clearTimeout(resting);
    };
  }, [id, moved, change, stop]);
  return (
    <>
      <Row>
        <Slider
          label={t('cutTolerance')}
          min={0}
          max={100}
          value={moved ?? Math.round(tolerance * 100)}
          onChange={setMoved}
        />
      </Row>
      <Check label={t('cutInner')} checked={inner} onChange={(on) => updateCutout(id, { inner: on }, true)} />
    </>
  );
}
