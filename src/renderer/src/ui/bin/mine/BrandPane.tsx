/** The user's brands: their colours, fonts and logo. */

import {
  ArrowDownLeft,
  ArrowDownRight,
  ArrowUpLeft,
  ArrowUpRight,
  ImagePlus,
  Palette,
  Plus,
  TriangleAlert,
  X,
} from 'lucide-react';
import { useEffect, useState } from 'react';
import { useT } from '#window/i18n/index.ts';
import {
  activeBrand,
  addBrand,
  addBrandLogo,
  api,
  applyBrandToText,
  type BrandKit,
  fileName,
  get,
  isPlainText,
  isStillShown,
  loadBrands,
  MAX_COLORS,
  removeBrand,
  set,
  setActiveBrand,
  setBrandColor,
  updateBrand,
  useBrand,
  useStore,
} from '#window/state/store.ts';
import { pressOnce } from '../../frame/secondPress.ts';
import { Button, IconButton } from '../../parts/controls/Button.tsx';
import { FontPicker } from '../../parts/controls/FontPicker.tsx';
import { Naming } from '../../parts/controls/Naming.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { useFileUrl } from '../../parts/pictures/FileImage.tsx';
import { CardPicture } from './CardPicture.tsx';
import css from './Mine.module.css';

export function BrandPane() {
  const t = useT();
  const { kits, loaded } = useBrand();
  const kit = useBrand(activeBrand);
  const [isNaming, setNaming] = useState(false);
  useEffect(() => {
    loadBrands();
  }, []);
  return (
    <div className={css.pane}>
      <div className={css.kits}>
        {kits.map(({ id, name, colors }) => (
          <button key={id} type="button" aria-pressed={id === kit?.id} onClick={() => setActiveBrand(id)}>
            <i style={{ background: colors[0] ?? '#888' }} />
            <span dir="auto">{name}</span>
          </button>
        ))}
        <button type="button" aria-expanded={isNaming} onClick={() => setNaming(!isNaming)}>
          <Plus size={14} strokeWidth={1.75} />
          {t('brandNew')}
        </button>
      </div>
      {isNaming && <Naming hasCross label={t('brandName')} onSave={addBrand} onLeave={() => setNaming(false)} />}
      {kit ? <Kit key={kit.id} kit={kit} /> : loaded && <Note>{t('brandEmpty')}</Note>}
    </div>
  );
}

const NEW_COLOR = '#3d5bd9';

function Kit({ kit }: { kit: BrandKit }) {
  const t = useT();
  const { id, name, colors, headFont, bodyFont } = kit;
  const hasText = useStore(({ selection, project }) => selection.some((one) => isPlainText(project.clips[one])));
  const applyToTexts = () => {
    const { selection, project } = get();
    for (const one of selection) if (isPlainText(project.clips[one])) applyBrandToText(one);
  };
  return (
    <>
      <Section>
        <Row label={t('brandName')}>
          <input
            type="text"
            className={css.name}
            dir="auto"
            aria-label={t('brandName')}
            value={name}
            onChange={(event) => updateBrand(id, { name: event.currentTarget.value })}
          />
        </Row>
        <Row label={t('brandHeadFont')}>
          <FontPicker name="headFont" value={headFont} onChange={(font) => updateBrand(id, { headFont: font })} />
        </Row>
        <Row label={t('brandBodyFont')}>
          <FontPicker name="bodyFont" value={bodyFont} onChange={(font) => updateBrand(id, { bodyFont: font })} />
        </Row>
      </Section>
      <Section title={t('brandColors')}>
        <div className={css.colors}>
          {colors.map((color, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a colour is known by its place
            <span key={index}>
              <input
                type="color"
                data-no-swatches
                {...tip(`${t('brandColors')} ${index + 1}`)}
                value={color}
                onChange={(event) => setBrandColor(id, index, event.currentTarget.value)}
              />
              <IconButton
                // Another colour's cross is another button: a double click removes one colour.
                key={colors.length}
                small
                icon={X}
                label={t('remove')}
                onClick={() => setBrandColor(id, index, null)}
              />
            </span>
          ))}
          {colors.length < MAX_COLORS && (
            <IconButton
              icon={Plus}
              label={t('brandAddColor')}
              onClick={() => setBrandColor(id, colors.length, NEW_COLOR)}
            />
          )}
        </div>
        <Note>{t('brandColorsHint')}</Note>
      </Section>
      <Button icon={Palette} hint={t('brandDressHint')} disabled={!hasText} onClick={applyToTexts}>
        {t('brandDress')}
      </Button>
      <Logo kit={kit} />
      <Button look="danger" onClick={() => removeBrand(id)}>
        {t('brandDelete')}
      </Button>
    </>
  );
}

/** In the order of the frame's corners, also when the interface is in Arabic. */
const CORNERS = [
  { corner: 'tl', icon: ArrowUpLeft },
  { corner: 'tr', icon: ArrowUpRight },
  { corner: 'bl', icon: ArrowDownLeft },
  { corner: 'br', icon: ArrowDownRight },
] as const;

function LogoPicture({ path }: { path: string }) {
  return <CardPicture src={useFileUrl(path)} icon={TriangleAlert} />;
}

function Logo({ kit }: { kit: BrandKit }) {
  const t = useT();
  const { id, logo, corner, logoSize, logoMargin } = kit;
  const choose = async () => {
    const [path] = await api.pickImages(false);
    if (path) updateBrand(id, { logo: path });
  };
  const [isGone, setGone] = useState(false);
  const addLogo = async () => {
    setGone(false);
    const { project } = get();
    if ((await addBrandLogo()) !== null || !isStillShown(project)) return;
    // The message is shown here, and needn't be shown in the bin too.
    set({ notTaken: [] });
    setGone(true);
  };
  return (
    <Section title={t('brandLogo')}>
      <div className={css.logo}>
        <span>{logo ? <LogoPicture path={logo} /> : t('brandNoLogo')}</span>
        <div className="ltr">
          {CORNERS.map((one) => (
            <IconButton
              key={one.corner}
              small
              icon={one.icon}
              label={t('brandCorner')}
              active={one.corner === corner}
              onClick={() => updateBrand(id, { corner: one.corner })}
            />
          ))}
        </div>
      </div>
      <Button icon={ImagePlus} onClick={choose}>
        {t(logo ? 'brandLogoChange' : 'brandLogoPick')}
      </Button>
      <Slider
        label={t('brandLogoSize')}
        min={4}
        max={50}
        unit="%"
        value={Math.round(logoSize * 100)}
        onChange={(v) => updateBrand(id, { logoSize: v / 100 })}
      />
      <Slider
        label={t('brandLogoMargin')}
        min={0}
        max={15}
        unit="%"
        value={Math.round(logoMargin * 100)}
        onChange={(v) => updateBrand(id, { logoMargin: v / 100 })}
      />
      {isGone && logo && (
        <Alert>
          {t('notTaken')} <bdi>{fileName(logo)}</bdi>
        </Alert>
      )}
      <Button look="primary" disabled={!logo} onClick={({ currentTarget }) => pressOnce(currentTarget, addLogo())}>
        {t('brandLogoAdd')}
      </Button>
    </Section>
  );
}
