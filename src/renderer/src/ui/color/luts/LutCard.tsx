/** A LUT as a card. The viewer shows it while the pointer is on the card; a press applies it. */

import { Star, Trash2 } from 'lucide-react';
import { type DragEvent, memo, useCallback, useEffect, useLayoutEffect, useRef, useSyncExternalStore } from 'react';
import type { LutRef } from '#shared/color/grade.ts';
import { isNoLut, lutFailed, onLutsChanged } from '#window/engine/loaded/luts.ts';
import { useT } from '#window/i18n/index.ts';
import { applyLut, get, setHoverLut, toggleLutFav } from '#window/state/store.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { LOOK_MIME } from '../lookDrag.ts';
import { LUT_CARD_HEIGHT, LUT_CARD_WIDTH, showPicture } from './cardPictures.ts';
import css from './LutCard.module.css';
import type { LutItem } from './lutSections.ts';

/** How long the pointer rests on a card before the viewer shows its LUT, in milliseconds. */
const REST = 130;

type LutCardProps = { item: LutItem; isFavourite: boolean; onDelete: (path: string) => void };

export const LutCard = memo(function LutCard({ item, isFavourite, onDelete }: LutCardProps) {
  const t = useT();
  const { id, name, ownPath } = item;
  const canvas = useRef<HTMLCanvasElement>(null);
  useLayoutEffect(() => (canvas.current ? showPicture(canvas.current, id) : undefined), [id]);
  const isMissing = useSyncExternalStore(onLutsChanged, () => lutFailed(id));
  const lut: LutRef = { id, name, intensity: 1, first: false };
  const trial = useTrial(lut);

  const apply = () => {
    trial.end();
    applyLut(lut);
  };
  const drag = ({ dataTransfer }: DragEvent) => {
    trial.end();
    dataTransfer.setData(LOOK_MIME, JSON.stringify(lut));
    dataTransfer.effectAllowed = 'copy';
  };
  return (
    <div
      className={css.card}
      data-missing={isMissing}
      draggable={!isMissing}
      onDragStart={drag}
      onPointerEnter={trial.begin}
      onPointerLeave={trial.end}
    >
      <button
        type="button"
        data-tip={isMissing ? `${name} — ${t(isNoLut(id) ? 'lutUnusable' : 'lutMissing')}` : name}
        onClick={apply}
      >
        <canvas ref={canvas} width={LUT_CARD_WIDTH} height={LUT_CARD_HEIGHT} />
        <b dir="auto">{name}</b>
      </button>
      <IconButton small icon={Star} label={t('favourite')} active={isFavourite} onClick={() => toggleLutFav(id)} />
      {ownPath !== undefined && (
        <IconButton small icon={Trash2} label={t('remove')} onClick={() => onDelete(ownPath)} />
      )}
    </div>
  );
});

function useTrial(lut: LutRef) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const { id } = lut;
  const end = useCallback(() => {
    clearTimeout(timer.current);
    if (get().hoverLut?.id === id) setHoverLut(null);
  }, [id]);
  useEffect(() => end, [end]);
  const begin = () => {
    timer.current = setTimeout(() => setHoverLut(lut), REST);
  };
  return { begin, end };
}
