/** A split screen: its layout, what its cells show, which one is heard, and how they look. */

import { useId } from 'react';
import { useShallow } from 'zustand/react/shallow';
import {
  cellCount,
  loopLength,
  SPLIT_LAYOUTS,
  type SplitCell,
  type SplitScreen,
  shownCells,
} from '#shared/layers/split.ts';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { setSplitCell, setSplitLayout, updateSplit, useStore } from '#window/state/store.ts';
import { Check } from '../../parts/controls/Check.tsx';
import { ColorField } from '../../parts/controls/ColorField.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { AssetThumb } from '../../parts/pictures/AssetThumb.tsx';
import { LayoutIcon } from './LayoutIcon.tsx';
import css from './Split.module.css';

type LookProps = { clip: Clip; split: SplitScreen };

export function SplitSection({ clip }: { clip: Clip }) {
  const t = useT();
  const sounds = useId();
  const { id, split } = clip;
  if (!split) return null;
  const count = cellCount(split.layout);
  return (
    <>
      <Section title={t('splitTitle')}>
        <div className={css.layouts} role="radiogroup" aria-label={t('splitTitle')}>
          {SPLIT_LAYOUTS.map((layout) => (
            // biome-ignore lint/a11y/useSemanticElements: a layout is pressed like a button, also when it is already chosen
            <button
              key={layout}
              type="button"
              role="radio"
              aria-checked={layout === split.layout}
              {...tip(t(`split_${layout}`))}
              onClick={() => setSplitLayout(id, layout)}
            >
              <LayoutIcon layout={layout} />
            </button>
          ))}
        </div>
        <Note>{t('splitHint')}</Note>
      </Section>
      {shownCells(split).map((cell, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: cells are known by their places
        <Cell key={index} clip={clip} split={split} cell={cell} index={index} sounds={sounds} />
      ))}
      <Section>
        <Check
          label={t('splitSilent')}
          group={sounds}
          checked={split.sound < 0 || split.sound >= count}
          onChange={() => updateSplit(id, { sound: -1 })}
        />
        <Look clip={clip} split={split} />
      </Section>
    </>
  );
}

type CellProps = LookProps & { cell: SplitCell; index: number; sounds: string };

function Cell({ clip: { id }, split, cell, index, sounds }: CellProps) {
  const t = useT();
  const asset = useStore(({ project }) => project.assets[cell.asset ?? '']);
  const media = useStore(
    useShallow(({ project }) =>
      Object.values(project.assets).filter((item) => item.kind !== 'audio' && (!item.missing || item === asset)),
    ),
  );
  const name = `${t('splitCell')} ${index + 1}`;
  const slider = (field: 'zoom' | 'panX' | 'panY', label: TextKey, min: number, max: number, unit?: string) => (
    <Row>
      <Slider
        label={t(label)}
        min={min}
        max={max}
        unit={unit}
        value={Math.round(cell[field] * 100)}
        onChange={(v) => setSplitCell(id, index, { [field]: v / 100 })}
      />
    </Row>
  );
  return (
    <Section>
      <div className={css.cell}>
        <AssetThumb asset={asset} />
        <span>{name}</span>
        <select
          aria-label={name}
          value={asset?.id ?? ''}
          onChange={({ currentTarget }) => setSplitCell(id, index, { asset: currentTarget.value || null })}
        >
          <option value="">{t('splitEmpty')}</option>
          {media.map((item) => (
            <option key={item.id} value={item.id}>
              {item.missing ? `${item.name} (${t('missing')})` : item.name}
            </option>
          ))}
        </select>
      </div>
      {asset && (
        <>
          {slider('zoom', 'splitZoom', 100, 400, '%')}
          {slider('panX', 'splitPanX', -100, 100)}
          {slider('panY', 'splitPanY', -100, 100)}
        </>
      )}
      {asset?.kind === 'video' && (
        <Row>
          <Slider
            label={t('splitFrom')}
            min={0}
            max={Math.floor(asset.duration * 10) / 10}
            step={0.1}
            unit="s"
            // After a cut it may lie in a later round of the video.
            value={cell.from > asset.duration ? cell.from % loopLength(asset.duration) : cell.from}
            onChange={(from) => setSplitCell(id, index, { from })}
          />
        </Row>
      )}
      {asset?.kind === 'video' && asset.hasAudio && (
        <Check
          label={t('splitSound')}
          group={sounds}
          checked={split.sound === index}
          onChange={() => updateSplit(id, { sound: index })}
        />
      )}
    </Section>
  );
}

const LOOKS = [
  { field: 'gap', label: 'splitGap', max: 8, step: 0.2 },
  { field: 'corner', label: 'splitCorner', max: 100, step: 1 },
  { field: 'border', label: 'splitBorder', max: 100, step: 1 },
  { field: 'shadow', label: 'splitShadow', max: 100, step: 1 },
] as const;

function Look({ clip: { id }, split }: LookProps) {
  const t = useT();
  const colour = (
    <ColorField
      label={t('splitBorderColor')}
      value={split.borderColor}
      onChange={(borderColor) => updateSplit(id, { borderColor })}
    />
  );
  return LOOKS.map(({ field, label, ...range }) => (
    <Row key={field} end={field === 'border' && split.border > 0 && colour}>
      <Slider
        label={t(label)}
        min={0}
        unit="%"
        value={Math.round(split[field] * 1000) / 10}
        onChange={(v) => updateSplit(id, { [field]: v / 100 })}
        {...range}
      />
    </Row>
  ));
}
