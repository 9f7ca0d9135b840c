/** Starting a project, or a sequence inside the open one, at a chosen frame size and rate. */

import { ArrowLeftRight, FilePlus2 } from 'lucide-react';
import { useState } from 'react';
import type { Size } from '#shared/geometry.ts';
import { sequenceName } from '#shared/project.ts';
import { above0, all, idOrName, number, record } from '#shared/shape.ts';
import { seqOrder } from '#shared/timeline/sequences.ts';
import { useT } from '#window/i18n/index.ts';
import { storedJson } from '#window/state/storage.ts';
import { newSequence, startNewProject, useStore } from '#window/state/store.ts';
import { Button, IconButton } from '../parts/controls/Button.tsx';
import { Chips } from '../parts/controls/Chips.tsx';
import { NumberBox } from '../parts/controls/Scrub.tsx';
import { FRAME_RATES, isValidSide, SIZES } from '../parts/formats.ts';
import { Dialog } from '../parts/panels/Dialog.tsx';
import css from './NewProjectDialog.module.css';
import { UnsavedNote } from './UnsavedNote.tsx';

/** `size` is a ready size, "custom" or "auto"; `w` and `h` are the custom sides. */
type SizeChoice = { size: string; w: number; h: number; fps: number };

const FIRST_CHOICE: SizeChoice = { size: 'v', w: 1080, h: 1920, fps: 30 };

const keptNewProject = storedJson(
  'zaverel.newProject',
  record<SizeChoice>({ size: idOrName, ...all(above0(number), 'w', 'h', 'fps') }, {}, FIRST_CHOICE),
);

type Options = { name: string; width?: number; height?: number; fps: number };

type SizeFormProps = {
  title: string;
  nameLabel: string;
  placeholder: string;
  /** `discard`: goes on although the open project can't be saved. */
  onCreate: (options: Options, discard: boolean) => unknown;
  onClose: () => void;
  /** What is created takes the place of the open project. */
  replaces?: boolean;
};

export function NewProjectDialog({ onClose }: { onClose: () => void }) {
  const t = useT();
  return (
    <SizeForm
      title={t('newProject')}
      nameLabel={t('projectName')}
      placeholder={t('untitled')}
      onCreate={startNewProject}
      onClose={onClose}
      replaces
    />
  );
}

export function NewSequenceDialog({ onClose }: { onClose: () => void }) {
  const t = useT();
  const next = useStore((state) => sequenceName(seqOrder(state.project).length + 1, state.lang));
  return (
    <SizeForm
      title={t('newSequence')}
      nameLabel={t('sequenceName')}
      placeholder={next}
      onCreate={newSequence}
      onClose={onClose}
    />
  );
}

function SizeForm({ title, nameLabel, placeholder, onCreate, onClose, replaces }: SizeFormProps) {
  const t = useT();
  const [choice, setChoice] = useState(() => keptNewProject.read() ?? FIRST_CHOICE);
  const [name, setName] = useState('');
  const ready = SIZES.find((size) => size.id === choice.size);
  const width = ready?.width ?? choice.w;
  const height = ready?.height ?? choice.h;
  const auto = choice.size === 'auto';
  const valid = auto || (isValidSide(width) && isValidSide(height));
  const options: Options = { name, fps: choice.fps, ...(!auto && { width, height }) };
  const change = (patch: Partial<SizeChoice>) => setChoice({ ...choice, ...patch });

  const create = (discard: boolean) => {
    if (!valid) return;
    keptNewProject.write(choice);
    onCreate(options, discard);
  };

  return (
    <Dialog
      icon={FilePlus2}
      tint="#2fc4b2"
      title={title}
      line={t('mhNew')}
      width={560}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>{t('cancel')}</Button>
          <Button look="primary" disabled={!valid} onClick={() => create(false)}>
            {t('create')}
          </Button>
        </>
      }
    >
      {replaces && <UnsavedNote onDiscard={() => create(true)} />}
      <div className={css.form}>
        <label className={css.row}>
          <span>{nameLabel}</span>
          <input
            type="text"
            dir="auto"
            data-autofocus
            value={name}
            placeholder={placeholder}
            onChange={(event) => setName(event.currentTarget.value)}
          />
        </label>
        <div className={css.sizes} role="radiogroup" aria-label={t('resolution')}>
          {SIZES.map((size) => (
            <SizeCard
              key={size.id}
              chosen={choice.size === size.id}
              size={size}
              label={size.label}
              note={t(size.note)}
              onChoose={() => change({ size: size.id })}
            />
          ))}
          <SizeCard
            chosen={choice.size === 'custom'}
            size={{ width: choice.w, height: choice.h }}
            label={t('sizeCustom')}
            note={t('sizeCustomNote')}
            onChoose={() => change({ size: 'custom' })}
          />
          <SizeCard
            chosen={auto}
            label={t('sizeAuto')}
            note={t('sizeAutoNote')}
            onChoose={() => change({ size: 'auto' })}
          />
        </div>
        {choice.size === 'custom' && (
          <div className={css.row}>
            <span>{t('sizeCustom')}</span>
            <div className={`${css.custom} ltr`}>
              <NumberBox label={t('kfMaskW')} value={choice.w} onChange={(w) => change({ w: Math.round(w) })} />×
              <NumberBox label={t('kfMaskH')} value={choice.h} onChange={(h) => change({ h: Math.round(h) })} />
              <IconButton
                icon={ArrowLeftRight}
                label={t('sizeSwap')}
                onClick={() => change({ w: choice.h, h: choice.w })}
              />
            </div>
          </div>
        )}
        {!valid && <p className={css.limits}>{t('sizeLimits')}</p>}
        <div className={css.row}>
          <span>{t('frameRate')}</span>
          <Chips
            label={t('frameRate')}
            chips={FRAME_RATES.map((value) => ({ value, label: String(value) }))}
            value={choice.fps}
            onChange={(fps) => change({ fps })}
          />
        </div>
      </div>
    </Dialog>
  );
}

type SizeCardProps = {
  chosen: boolean;
  /** Absent where the first video decides. */
  size?: Size;
  label: string;
  note: string;
  onChoose: () => void;
};

/** The longer side of a drawn frame, in pixels. */
const OUTLINE = 30;

function SizeCard({ chosen, size, label, note, onChoose }: SizeCardProps) {
  const { width, height } = size ?? { width: 4, height: 3 };
  const scale = OUTLINE / Math.max(width, height, 1);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a card is pressed like a button, also when it is already chosen
    <button type="button" role="radio" aria-checked={chosen} onClick={onChoose}>
      <span className={css.shape}>
        <i
          className={size ? undefined : css.dashed}
          style={{ width: Math.round(width * scale), height: Math.round(height * scale) }}
        />
      </span>
      <b dir="auto">{label}</b>
      <span dir="auto">{note}</span>
      {size && (
        <small className="ltr">
          {width}×{height}
        </small>
      )}
    </button>
  );
}
