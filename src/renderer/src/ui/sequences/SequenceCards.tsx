/** Every sequence of the project, for the media bin: to open, and to drag into the open one. */

import { Clapperboard, Plus } from 'lucide-react';
import { useShallow } from 'zustand/react/shallow';
import { seqOrder } from '#shared/timeline/sequences.ts';
import { useT } from '#window/i18n/index.ts';
import { openMenu, openSequence, set, useStore } from '#window/state/store.ts';
import { IconButton } from '../parts/controls/Button.tsx';
import { onEnterOrSpace } from './onEnterOrSpace.ts';
import { RenameBox } from './RenameBox.tsx';
import css from './Sequences.module.css';
import { SEQ_MIME } from './sequenceDrag.ts';
import { sequenceMenu } from './sequenceMenu.ts';
import { formatLine, useSequence } from './useSequence.ts';

export function SequenceCards() {
  const t = useT();
  // The ids are compared one by one, so a new array with the same ids in the same order doesn't
  // render the list again.
  const ids = useStore(useShallow((state) => seqOrder(state.project)));
  return (
    <section className={css.cards}>
      <header>
        <h3>{t('sequences')}</h3>
        <IconButton small icon={Plus} label={t('newSequence')} onClick={() => set({ newSequenceOpen: true })} />
      </header>
      <div className={css.list} role="listbox" aria-label={t('sequences')}>
        {ids.map((id) => (
          <Card key={id} id={id} />
        ))}
      </div>
    </section>
  );
}

/** Sides of the small picture of a frame's shape, in pixels. */
const LONG_SIDE = 22;
/**
 * Keeps a very long or narrow shape visible: 4000 × 500 would be 22 × 3 and is drawn as 22 × 6.
 */
const SHORTEST_SIDE = 6;

/**
 * The open sequence can't be dragged, as the timeline it would go into is its own. Dragging is
 * also off while the name is edited, so that the pointer can select text in the field.
 */
function Card({ id }: { id: string }) {
  const t = useT();
  const info = useSequence(id);
  // Holds the place of the renaming, and only for this sequence, so other cards don't render
  // again. The field appears here just for `bin`; a renaming in the tab leaves the name on the
  // card.
  const renaming = useStore((state) => (state.renaming?.id === id ? state.renaming.where : null));
  if (!info) return null;
  // The longer side becomes 22 pixels: 1920 × 1080 is drawn as 22 × 12.
  const scale = LONG_SIDE / Math.max(info.width, info.height);
  const side = (length: number) => Math.max(SHORTEST_SIDE, Math.round(length * scale));
  return (
    <div
      className={css.card}
      role="option"
      tabIndex={0}
      aria-selected={info.open}
      draggable={!info.open && !renaming}
      data-tip={info.open ? undefined : t('seqDragHint')}
      onDoubleClick={() => openSequence(id)}
      onKeyDown={onEnterOrSpace(() => openSequence(id))}
      onContextMenu={(event) => {
        event.preventDefault();
        openMenu(event.clientX, event.clientY, sequenceMenu(id, 'bin', t));
      }}
      onDragStart={(event) => {
        // The id travels under a type of its own, by which a drop target can tell a sequence from
        // other dragged things.
        event.dataTransfer.setData(SEQ_MIME, id);
        event.dataTransfer.effectAllowed = 'copy';
      }}
    >
      <span className={css.shape}>
        <i style={{ width: side(info.width), height: side(info.height) }} />
      </span>
      <Clapperboard size={15} strokeWidth={1.75} />
      <div>
        {renaming === 'bin' ? <RenameBox info={info} /> : <b dir="auto">{info.name}</b>}
        <small className="ltr">{formatLine(info)}</small>
      </div>
    </div>
  );
}
