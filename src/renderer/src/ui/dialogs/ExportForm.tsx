/** The choices of an export, as rows of chips. */

import type { ReactNode } from 'react';
import { shorterSide } from '#shared/geometry.ts';
import type { Project } from '#shared/project.ts';
import { clock } from '#shared/timecode.ts';
import { preview } from '#window/engine/preview.ts';
import { useT } from '#window/i18n/index.ts';
import { type ExportChoices, filmFrame, LOUDNESS, type Loudness, sizesFor } from '#window/jobs/exportPlan.ts';
import { storedWord } from '#window/state/storage.ts';
import { markedRange, useStore } from '#window/state/store.ts';
import { type Chip, Chips } from '../parts/controls/Chips.tsx';
import { FRAME_RATES } from '../parts/formats.ts';
import { BlackNote } from './BlackNote.tsx';
import css from './ExportDialog.module.css';

const keptLoudness = storedWord<Loudness>('zaverel.exportLoudness', 'off', 'social', 'podcast');

/** The sizes that the GPU can draw. */
function drawableSizes(project: Project): number[] {
  const longest = preview.longestSide ?? Number.POSITIVE_INFINITY;
  return sizesFor(project).filter((size) => {
    const { width, height } = filmFrame(project, size);
    return Math.max(width, height) <= longest;
  });
}

export function firstChoices(project: Project): ExportChoices {
  const own = shorterSide(project);
  return {
    marked: true,
    size: drawableSizes(project).find((size) => size <= own) ?? own,
    fps: project.fps,
    codec: 'h264',
    clear: false,
    clearCodec: 'prores4444',
    quality: 'high',
    loudness: keptLoudness.read() ?? 'off',
  };
}

/** A label with figures after it. The signs keep both in this order in Arabic and in English. */
function withFigures(words: string, figures: string): string {
  return `\u2068${words} \u2066${figures}\u2069\u2069`;
}

type ExportFormProps = { choices: ExportChoices; onChange: (patch: Partial<ExportChoices>) => void };

export function ExportForm({ choices, onChange }: ExportFormProps) {
  const t = useT();
  const project = useStore((state) => state.project);
  const marked = markedRange(project);
  const sizes = drawableSizes(project);
  const { clear, clearCodec } = choices;
  return (
    <>
      {marked && (
        <Row
          label={t('exportWhat')}
          chips={[
            { value: 'marked', label: withFigures(t('exportMarked'), `${clock(marked.start)} – ${clock(marked.end)}`) },
            { value: 'whole', label: t('exportWhole') },
          ]}
          value={choices.marked ? 'marked' : 'whole'}
          onChange={(part) => onChange({ marked: part === 'marked' })}
        />
      )}
      <BlackNote project={project} part={choices.marked ? marked : null} />
      <Row
        label={t('resolution')}
        chips={sizes.map((size) => ({ value: size, label: size === 2160 ? '4K' : `${size}p` }))}
        value={choices.size}
        onChange={(size) => onChange({ size })}
      >
        {sizes.length < sizesFor(project).length && <small>{t('exportSizesLeft')}</small>}
      </Row>
      <Row
        label={t('frameRate')}
        chips={FRAME_RATES.map((rate) => ({ value: rate, label: String(rate) }))}
        value={choices.fps}
        onChange={(fps) => onChange({ fps })}
      />
      <Row
        label={t('exportBack')}
        chips={[
          { value: 'solid', label: t('exportBackSolid') },
          { value: 'clear', label: t('exportBackClear') },
        ]}
        value={clear ? 'clear' : 'solid'}
        onChange={(back) => onChange({ clear: back === 'clear' })}
      />
      {clear ? (
        <Row
          label={t('codec')}
          chips={[
            { value: 'prores4444', label: withFigures('ProRes 4444', '.mov') },
            { value: 'png', label: t('exportPng') },
          ]}
          value={clearCodec}
          onChange={(codec) => onChange({ clearCodec: codec })}
        >
          <small>{t(clearCodec === 'png' ? 'exportPngHint' : 'exportClearHint')}</small>
        </Row>
      ) : (
        <>
          <Row
            label={t('codec')}
            chips={[
              { value: 'h264', label: 'H.264' },
              { value: 'hevc', label: 'HEVC' },
            ]}
            value={choices.codec}
            onChange={(codec) => onChange({ codec })}
          />
          <Row
            label={t('quality')}
            chips={[
              { value: 'high', label: t('high') },
              { value: 'medium', label: t('medium') },
              { value: 'low', label: t('low') },
            ]}
            value={choices.quality}
            onChange={(quality) => onChange({ quality })}
          />
        </>
      )}
      <Row
        label={t('loudness')}
        chips={[
          { value: 'off', label: t('loudnessOff') },
          { value: 'social', label: withFigures(t('loudnessSocial'), `${LOUDNESS.social} LUFS`) },
          { value: 'podcast', label: withFigures(t('loudnessPodcast'), `${LOUDNESS.podcast} LUFS`) },
        ]}
        value={choices.loudness}
        onChange={(loudness) => {
          keptLoudness.write(loudness);
          onChange({ loudness });
        }}
      />
    </>
  );
}

type RowProps<T> = {
  label: string;
  chips: readonly Chip<T>[];
  value: T;
  onChange: (value: T) => void;
  children?: ReactNode;
};

function Row<T extends string | number>({ children, ...chips }: RowProps<T>) {
  return (
    <div className={css.row}>
      <span>{chips.label}</span>
      <div>
        <Chips {...chips} />
        {children}
      </div>
    </div>
  );
}
