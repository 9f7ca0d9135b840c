/** A carousel: its cards, how they stand and turn, the camera, and their light. */

import {
  ChevronDown,
  ChevronUp,
  Diamond,
  GalleryHorizontalEnd,
  Hand,
  type LucideIcon,
  PanelsTopLeft,
  RotateCcw,
  RotateCw,
  Sparkles,
  Video,
  X,
} from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { CARD_ASPECTS, type Carousel } from '#shared/layers/carousel.ts';
import { CAROUSEL_LAYOUTS } from '#shared/layers/carouselLayouts.ts';
import type { Clip } from '#shared/project.ts';
import { PERSON_USE } from '#shared/tracking/mattes.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { Button, IconButton } from '../parts/controls/Button.tsx';
import { Check } from '../parts/controls/Check.tsx';
import { Chips } from '../parts/controls/Chips.tsx';
import { ColorField } from '../parts/controls/ColorField.tsx';
import { percentText } from '../parts/controls/numbers.ts';
import { PropSlider } from '../parts/controls/PropSlider.tsx';
import { Slider } from '../parts/controls/Scrub.tsx';
import { usePropNow } from '../parts/controls/usePropNow.ts';
import { Alert } from '../parts/panels/Alert.tsx';
import { Fold } from '../parts/panels/Fold.tsx';
import { MatteStatus } from '../parts/panels/JobStatus.tsx';
import { Note, Row, Section } from '../parts/panels/Section.tsx';
import { AssetThumb } from '../parts/pictures/AssetThumb.tsx';
import css from './Carousel.module.css';
import { StyleCards } from './StyleCards.tsx';

/**
 * The carousel is passed beside its clip because CarouselSection has already checked that it
 * exists, which spares the parts that check.
 */
type PartProps = { clip: Clip; carousel: Carousel };

export function CarouselSection({ clip }: { clip: Clip }) {
  // The id is what the effect below depends on: its cleanup runs when another clip is shown or the
  // section goes away, and ends turning by mouse. Without it carTurn would still name a clip whose
  // settings are no longer on screen.
  const { id, carousel } = clip;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next clip isn't turned by the mouse
  useEffect(() => () => store.set({ carTurn: null }), [id]);
  // Has to come after the effect, as hooks must run in the same order on each render.
  if (!carousel) return null;
  return (
    <>
      <Items clip={clip} carousel={carousel} />
      <div>
        <Shape clip={clip} carousel={carousel} />
        <Motion clip={clip} carousel={carousel} />
        <Camera clip={clip} />
        <Cards clip={clip} carousel={carousel} />
        <Shine clip={clip} carousel={carousel} />
      </div>
    </>
  );
}

function Items({ clip: { id }, carousel: { items } }: PartProps) {
  const t = useT();
  // An item is an asset's id, and its asset may be gone from the project; the row then shows a
  // dash for the name but can still be moved or removed.
  const assets = store.useStore((state) => state.project.assets);
  // Hands the dialog the clip and its present items. The clipId makes saving there replace these
  // items instead of adding a clip.
  const change = () => store.set({ carouselPick: { clipId: id, picked: items } });
  // The buttons pass the place in the list, not the asset's id, because the same id can occur
  // twice. The last remaining card can't be removed, just as the dialog doesn't save an empty
  // choice.
  return (
    <Section
      title={`${t('carouselItems')} (${items.length})`}
      tools={
        <Button look="quiet" icon={GalleryHorizontalEnd} onClick={change}>
          {t('carouselChange')}
        </Button>
      }
    >
      <ol className={css.cards}>
        {items.map((item, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: one picture can be on several cards
          <li key={i}>
            <AssetThumb asset={assets[item]} />
            <b dir="auto">{assets[item]?.name ?? '—'}</b>
            <IconButton
              small
              icon={ChevronUp}
              label={t('carouselEarlier')}
              disabled={i === 0}
              onClick={() => store.moveCarouselItem(id, i, -1)}
            />
            <IconButton
              small
              icon={ChevronDown}
              label={t('carouselLater')}
              disabled={i === items.length - 1}
              onClick={() => store.moveCarouselItem(id, i, 1)}
            />
            <IconButton
              small
              icon={X}
              label={t('remove')}
              disabled={items.length === 1}
              onClick={() => store.removeCarouselItem(id, i)}
            />
          </li>
        ))}
      </ol>
    </Section>
  );
}

/**
 * The summary is joined into one line for the fold's header, so a part can show its main values
 * without being opened.
 */
type BlockProps = { icon: LucideIcon; title: TextKey; summary: string[]; isOpen?: boolean; children: ReactNode };

function Block({ icon, title, summary, isOpen = false, children }: BlockProps) {
  const t = useT();
  // isOpen counts for the first render alone; after that the user's folding decides.
  const [open, setOpen] = useState(isOpen);
  return (
    <Fold icon={icon} title={t(title)} summary={summary.join(' · ')} open={open} onToggle={() => setOpen(!open)}>
      {children}
    </Fold>
  );
}

type SettingProps = PartProps & {
  /**
   * The fields that Setting can write: all are plain numbers of the carousel. One that is absent
   * is shown as 0.
   */
  field: 'speed' | 'hold' | 'gap' | 'corner' | 'border' | 'dim' | 'reflect' | 'glow';
  label: TextKey;
  /**
   * The range and the step are in shown units, not stored ones: with times at 100, a max of 90
   * stands for a stored 0.9.
   */
  min: number;
  max: number;
  step: number;
  unit?: string;
  /** From the stored value to the shown one. */
  times?: number;
  /**
   * What stands at the end of the row, such as the colour that belongs to a border; false leaves
   * it empty.
   */
  end?: ReactNode;
};

/** A number that can't have keyframes. */
function Setting({ clip, carousel, field, label, times = 1, end, ...range }: SettingProps) {
  const t = useT();
  // Snaps the shown value to the slider's steps: a stored hold of 0.33 is 33, and with a step of 5
  // it shows as 35. The stored number stays as it is until the slider moves. Multiplying back can
  // leave a tail, as 3 * 0.05 gives 0.15000000000000002, which toFixed removes below.
  const shown = Math.round(((carousel[field] ?? 0) * times) / range.step) * range.step;
  return (
    <Row end={end}>
      <Slider
        label={t(label)}
        value={Number(shown.toFixed(2))}
        onChange={(value) => store.updateCarousel(clip.id, { [field]: value / times })}
        {...range}
      />
    </Row>
  );
}

/**
 * For shares stored as fractions and shown in percent. What a setting writes after the spread
 * wins, so the gap with -30 to 150 is stored as -0.3 to 1.5.
 */
const SHARE = { min: 0, max: 100, step: 1, unit: '%', times: 100 };

/**
 * A style is applied to the carousel at once, through the store, while a chip changes the layout
 * and nothing else. No style is marked as chosen here, because the settings may have been changed
 * since one was applied.
 */
function Shape({ clip: { id }, carousel }: PartProps) {
  const t = useT();
  const { layout, items } = carousel;
  return (
    <Block
      icon={PanelsTopLeft}
      title="carouselLayout"
      summary={[t(`carLayout_${layout}`), String(items.length)]}
      isOpen
    >
      <Section title={t('carouselStyles')}>
        <div className={css.shelf}>
          <StyleCards chosen={null} onPick={(style) => store.applyCarouselPreset(id, style)} />
        </div>
      </Section>
      <Section title={t('carouselLayout')}>
        <Chips
          label={t('carouselLayout')}
          chips={CAROUSEL_LAYOUTS.map((value) => ({ value, label: t(`carLayout_${value}`) }))}
          value={layout}
          onChange={(value) => store.updateCarousel(id, { layout: value })}
        />
      </Section>
    </Block>
  );
}

function Motion({ clip, carousel }: PartProps) {
  const t = useT();
  const { motion, speed, reverse } = carousel;
  // Whatever isn't 'step' is named as spinning, and the chips' onChange narrows its value in the
  // same way, so one of the two is stored. The hold applies to steps, so its slider appears with
  // them.
  const name = t(motion === 'step' ? 'carouselStep' : 'carouselSpin');
  return (
    <Block icon={RotateCw} title="carouselMotion" summary={[name, `${speed.toFixed(2)}${reverse ? ' ↺' : ''}`]}>
      <Section>
        <Chips
          joined
          label={t('carouselMotion')}
          chips={[
            { value: 'spin', label: t('carouselSpin') },
            { value: 'step', label: t('carouselStep') },
          ]}
          value={motion}
          onChange={(value) => store.updateCarousel(clip.id, { motion: value === 'step' ? 'step' : 'spin' })}
        />
        <Check
          label={t('carouselReverse')}
          checked={reverse}
          onChange={(on) => store.updateCarousel(clip.id, { reverse: on })}
        />
        <Setting clip={clip} carousel={carousel} field="speed" label="speed" min={0} max={3} step={0.05} />
        {motion === 'step' && (
          <Setting clip={clip} carousel={carousel} field="hold" label="carouselHold" {...SHARE} max={90} step={5} />
        )}
      </Section>
    </Block>
  );
}

/**
 * The angles and the perspective can have keyframes, so they go through usePropNow and PropSlider,
 * unlike the numbers of Setting.
 */
function Camera({ clip }: { clip: Clip }) {
  const t = useT();
  const { id } = clip;
  // carTurn holds one clip's id, so at most one carousel is turned by the mouse at a time.
  // CarouselTurn reads the same id to find the clip that a drag changes, and pressing the button
  // again sets it to null.
  const isTurning = store.useStore((state) => state.carTurn === id);
  // Needed here to offer the reset just while there is a turn to undo.
  const turn = usePropNow(clip, 'car.turn');
  const tiltX = usePropNow(clip, 'car.tiltX');
  const tiltY = usePropNow(clip, 'car.tiltY');
  const perspective = usePropNow(clip, 'car.perspective');
  // Tilts are rounded to whole degrees for the summary; the sliders get the clip itself and not
  // these rounded numbers.
  return (
    <Block
      icon={Video}
      title="carouselCamera"
      summary={[`${Math.round(tiltX)}°`, `${Math.round(tiltY)}°`, percentText(perspective)]}
    >
      <Section>
        <div className={css.tools}>
          <Button icon={Hand} aria-pressed={isTurning} onClick={() => store.set({ carTurn: isTurning ? null : id })}>
            {t('carTurnMouse')}
          </Button>
          <Button icon={Diamond} onClick={() => store.keyCarouselView(id)}>
            {t('carTurnKey')}
          </Button>
          {turn !== 0 && (
            <Button icon={RotateCcw} onClick={() => store.updateCarousel(id, { turn: 0 })}>
              {t('carTurnReset')}
            </Button>
          )}
        </div>
        {isTurning && <Note>{t('carTurnOn')}</Note>}
        <PropSlider clip={clip} prop="car.turn" label="carTurn" />
        <PropSlider clip={clip} prop="car.tiltX" label="carouselTiltX" />
        <PropSlider clip={clip} prop="car.tiltY" label="carouselTiltY" />
        <PropSlider clip={clip} prop="car.perspective" />
        <Note>{t('carouselZoomHint')}</Note>
      </Section>
    </Block>
  );
}

function Cards({ clip, carousel }: PartProps) {
  const t = useT();
  // The size is the one value of this block that can have keyframes; the others are written
  // straight to the carousel.
  const size = usePropNow(clip, 'car.size');
  // The colour of the border is offered once the border is wider than 0, as it would have no
  // visible effect before.
  const { aspect, border, borderColor, backs } = carousel;
  // Spread into each Setting below, to save repeating the two props.
  const own = { clip, carousel };
  return (
    <Block icon={GalleryHorizontalEnd} title="carouselCards" summary={[percentText(size), t(`carAspect_${aspect}`)]}>
      <Section>
        <PropSlider clip={clip} prop="car.size" label="size" />
        <Chips
          joined
          label={t('carouselCards')}
          chips={CARD_ASPECTS.map((value) => ({ value, label: t(`carAspect_${value}`) }))}
          value={aspect}
          onChange={(value) => store.updateCarousel(clip.id, { aspect: value })}
        />
        <Setting {...own} field="gap" label="carouselGap" {...SHARE} min={-30} max={150} />
        <Setting {...own} field="corner" label="glassRadius" {...SHARE} />
        <Setting
          {...own}
          field="border"
          label="carouselBorder"
          {...SHARE}
          end={
            border > 0 && (
              <ColorField
                label={t('carouselBorderColor')}
                value={borderColor}
                onChange={(value) => store.updateCarousel(clip.id, { borderColor: value })}
              />
            )
          }
        />
        <Setting {...own} field="dim" label="carouselDim" {...SHARE} />
        <Check
          label={t('carouselBacks')}
          checked={backs}
          onChange={(on) => store.updateCarousel(clip.id, { backs: on })}
        />
        <Note>{t('carouselVideoNote')}</Note>
      </Section>
    </Block>
  );
}

/** The colour of the glow until another one is chosen. */
const GLOW = '#8f72ff';

function Shine({ clip, carousel }: PartProps) {
  const t = useT();
  // Carousels may lack these fields, and a missing one counts as switched off.
  const { reflect = 0, glow = 0, glowColor, around } = carousel;
  // An effect that is off leaves false or undefined in the list instead of its name. The filter
  // keeps the strings, and if none is left the summary says that all is off: a reflection of 0.3
  // without a glow gives just the name of the reflection.
  const shown = [reflect > 0 && t('carReflect'), glow > 0 && t('carGlow'), around && t('carAround')];
  const summary = shown.filter((name) => typeof name === 'string');
  // Below, glowColor decides between the two chips: with a colour the glow is 'one', without it
  // 'own'. Picking 'one' keeps a colour that is there and otherwise starts from GLOW, so that the
  // colour field has something to show.
  const own = { clip, carousel };
  return (
    <Block icon={Sparkles} title="carShine" summary={summary.length ? summary : [t('safeOff')]}>
      <Section>
        <Setting {...own} field="reflect" label="carReflect" {...SHARE} />
        <Setting
          {...own}
          field="glow"
          label="carGlow"
          {...SHARE}
          end={
            glow > 0 &&
            glowColor && (
              <ColorField
                label={t('carGlowOne')}
                value={glowColor}
                onChange={(value) => store.updateCarousel(clip.id, { glowColor: value })}
              />
            )
          }
        />
        {glow > 0 && (
          <Chips
            label={t('carGlow')}
            chips={[
              { value: 'own', label: t('carGlowOwn') },
              { value: 'one', label: t('carGlowOne') },
            ]}
            value={glowColor ? 'one' : 'own'}
            onChange={(value) => store.updateCarousel(clip.id, { glowColor: value === 'own' ? '' : glowColor || GLOW })}
          />
        )}
        <Around clip={clip} isOn={!!around} />
      </Section>
    </Block>
  );
}

/**
 * Lets the carousel go around what the clip in front shows; behind.target names that clip.
 */
function Around({ clip: { id, behind }, isOn }: { clip: Clip; isOn: boolean }) {
  const t = useT();
  // Set from the store's answer at each click: a falsy one brings up the alert, and the next
  // successful click takes it away.
  const [foundNone, setFoundNone] = useState(false);
  // May be undefined, so it is checked before its fields are read. The progress of the matte is
  // shown for a clip that has neither a cutout nor a chroma key.
  const front = store.useStore(({ project }) => project.clips[behind?.target ?? '']);
  return (
    <>
      <Check label={t('carAround')} checked={isOn} onChange={(on) => setFoundNone(!store.setCarouselAround(id, on))} />
      {foundNone && <Alert>{t('behindNone')}</Alert>}
      {isOn && front && !front.cutout && !front.chroma && <MatteStatus clip={front} use={PERSON_USE} />}
      <Note>{t('carAroundHint')}</Note>
    </>
  );
}
