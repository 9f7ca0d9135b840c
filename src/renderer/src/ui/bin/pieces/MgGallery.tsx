/** The galleries of generated pieces. Each card shows a piece, and a press adds it. */

import { useCallback, useMemo, useState } from 'react';
import type { PieceKind, UiPiece } from '#shared/layers/piece.ts';
import { type PieceGroup, uiGroupKinds, uiSpec } from '#shared/pieces/kinds.ts';
import { defaultUiPiece, styledUiPiece } from '#shared/pieces/words.ts';
import type { Lang } from '#shared/ui.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { addUiPieceClip, useStore } from '#window/state/store.ts';
import { useThumbScene } from '../../parts/pictures/thumbScene.ts';
import css from './MgGallery.module.css';
import { pieceScene } from './pieceScene.ts';

/** The looks of counters have a gallery of their own, though their kind is a mock-up. */
export type GalleryGroup = PieceGroup | 'counter';

type Card = {
  name: TextKey;
  piece: UiPiece;
  /** Takes the whole width. */
  wide: boolean;
  /** Absent where the card shows the kind with its first settings. */
  patch?: UiPiece;
};

function kindsOf(group: GalleryGroup): PieceKind[] {
  return group === 'counter' ? ['counter'] : uiGroupKinds(group).map(({ kind }) => kind);
}

const WIDE: readonly PieceKind[] = ['lower', 'notifs', 'pinned'];

function cardsOf(group: GalleryGroup, lang: Lang): Card[] {
  const isOfKinds = group === 'ui' || group === 'social';
  return kindsOf(group).flatMap((kind): Card[] => {
    const { w, styles } = uiSpec(kind);
    const wide = group === 'ui' ? w >= 0.8 : WIDE.includes(kind);
    if (isOfKinds || !styles) return [{ name: `ui_${kind}`, piece: defaultUiPiece(kind, lang), wide }];
    return styles.map((style) => {
      const piece = styledUiPiece(kind, style, lang);
      return { name: `${kind}_${style}` as TextKey, piece, wide, patch: piece };
    });
  });
}

export function MgGallery({ group }: { group: GalleryGroup }) {
  const lang = useStore((state) => state.lang);
  const cards = useMemo(() => cardsOf(group, lang), [group, lang]);
  return (
    <div className={css.grid} data-group={group}>
      {cards.map((card) => (
        <PieceCard key={card.name} {...card} />
      ))}
    </div>
  );
}

function PieceCard({ name, piece, wide, patch }: Card) {
  const t = useT();
  const [over, setOver] = useState(false);
  return (
    <button
      type="button"
      data-wide={wide}
      data-tip={t(`uiLine_${piece.kind}`)}
      onPointerEnter={() => setOver(true)}
      onPointerLeave={() => setOver(false)}
      onClick={() => addUiPieceClip(piece.kind, patch)}
    >
      <UiThumb piece={piece} live={over} />
      <b>{t(name)}</b>
    </button>
  );
}

function UiThumb({ piece, live }: { piece: UiPiece; live: boolean }) {
  const make = useCallback(() => pieceScene(piece), [piece]);
  return (
    <span className={css.stage}>
      <canvas ref={useThumbScene(make, live)} />
    </span>
  );
}
