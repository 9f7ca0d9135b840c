/** The logo on a glass panel: a picture of the project, the brand's own, or an icon. */

import { ImagePlus, Shapes } from 'lucide-react';
import { useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { type Glass, type GlassLogo, glassHasLogo, LOGO_PLACES } from '#shared/layers/glass.ts';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { activeBrand, putBrandLogo, setGlassLogo, useBrand, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { ColorField } from '../../parts/controls/ColorField.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { AssetThumb } from '../../parts/pictures/AssetThumb.tsx';
import css from './Glass.module.css';
import { LogoIcons } from './LogoIcons.tsx';

/**
 * The buttons open a picker or act at once, the pickers write through `setGlassLogo`, and the
 * settings follow when there is a logo. A pick sends either an asset or an icon and leaves the
 * picker open, so several can be tried in turn.
 */
export function GlassLogoSection({ clip: { id }, glass }: { clip: Clip; glass: Glass }) {
  const t = useT();
  // One value for both pickers, so opening one closes the other. Pressing the button of the open
  // one closes it.
  const [choosing, setChoosing] = useState<'picture' | 'icon' | null>(null);
  // `glass.logo` alone isn't enough: `glassHasLogo` decides whether it counts. If it doesn't, the
  // settings and the button to remove it are hidden. A logo with an asset is treated as a picture,
  // so no icon is marked then even if it has one.
  const logo = glassHasLogo(glass) && glass.logo;
  // Reduced to a boolean, so other changes to the brand don't render this section again.
  const hasBrandLogo = useBrand((brands) => !!activeBrand(brands)?.logo);
  return (
    <Section title={t('glassLogo')}>
      <div className={css.buttons}>
        <Button
          icon={ImagePlus}
          aria-expanded={choosing === 'picture'}
          onClick={() => setChoosing(choosing === 'picture' ? null : 'picture')}
        >
          {t('glassLogoMedia')}
        </Button>
        <Button
          icon={Shapes}
          aria-expanded={choosing === 'icon'}
          onClick={() => setChoosing(choosing === 'icon' ? null : 'icon')}
        >
          {t('glassLogoIcon')}
        </Button>
        {hasBrandLogo && <Button onClick={() => putBrandLogo(id)}>{t('glassLogoBrand')}</Button>}
        {logo && <Button onClick={() => setGlassLogo(id, null)}>{t('remove')}</Button>}
      </div>
      {choosing === 'picture' && (
        <Pictures chosen={glass.logo?.asset} onPick={(asset) => setGlassLogo(id, { asset })} />
      )}
      {choosing === 'icon' && (
        <LogoIcons chosen={(logo && !logo.asset && logo.icon) || null} onPick={(icon) => setGlassLogo(id, { icon })} />
      )}
      {logo && <LogoSettings id={id} logo={logo} besideText={glass.showText} />}
    </Section>
  );
}

/**
 * Offers the images of the project whose files are there. A chosen picture that has gone missing
 * is thus not in the list, and no button is marked for it.
 */
function Pictures({ chosen, onPick }: { chosen: string | null | undefined; onPick: (asset: string) => void }) {
  const t = useT();
  // The filter makes a new array on each call, which would count as a change every time.
  // `useShallow` compares the entries instead, and keeps the old array while they are the same.
  const pictures = useStore(
    useShallow(({ project }) =>
      Object.values(project.assets).filter(({ kind, missing }) => kind === 'image' && !missing),
    ),
  );
  if (!pictures.length) return <Note>{t('glassLogoNoMedia')}</Note>;
  return (
    <div className={css.pictures}>
      {pictures.map((picture) => (
        <button
          key={picture.id}
          type="button"
          aria-pressed={picture.id === chosen}
          {...tip(picture.name)}
          onClick={() => onPick(picture.id)}
        >
          <AssetThumb asset={picture} />
        </button>
      ))}
    </div>
  );
}

/** Percent of the frame's shorter side. */
const SLIDERS: readonly { field: 'size' | 'dx' | 'dy'; label: TextKey; min: number; max: number }[] = [
  { field: 'size', label: 'size', min: 2, max: 50 },
  { field: 'dx', label: 'glassLogoDx', min: -50, max: 50 },
  { field: 'dy', label: 'glassLogoDy', min: -50, max: 50 },
];

/**
 * The place matters only beside a text, and the colour only for an icon, so each is hidden
 * otherwise. Values are kept as shares but shown to a tenth of a percent, because the sliders move
 * in steps of 0.5: 0.125 becomes 125, then 12.5, and goes back as 0.125. Rounding to whole
 * percents would lose the half steps. Sliders and colour pass `false` to `setGlassLogo`, single
 * choices such as place and engraving leave it out, and a new control should follow its kind.
 */
function LogoSettings({ id, logo, besideText }: { id: string; logo: GlassLogo; besideText: boolean }) {
  const t = useT();
  return (
    <>
      {besideText && (
        <Chips
          label={t('glassLogoPlace')}
          chips={LOGO_PLACES.map((value) => ({ value, label: t(`glassLogoPlace_${value}`) }))}
          value={logo.place}
          onChange={(place) => setGlassLogo(id, { place })}
        />
      )}
      {SLIDERS.map(({ field, label, ...range }) => (
        <Row key={field}>
          <Slider
            label={t(label)}
            step={0.5}
            unit="%"
            value={Math.round(logo[field] * 1000) / 10}
            onChange={(v) => setGlassLogo(id, { [field]: v / 100 }, false)}
            {...range}
          />
        </Row>
      ))}
      {!logo.asset && (
        <Row
          label={t('glassLogoColor')}
          end={
            <ColorField
              label={t('glassLogoColor')}
              value={logo.color}
              onChange={(color) => setGlassLogo(id, { color }, false)}
            />
          }
        />
      )}
      <Check
        label={t('glassLogoEngrave')}
        checked={logo.engrave}
        onChange={(engrave) => setGlassLogo(id, { engrave })}
      />
    </>
  );
}
