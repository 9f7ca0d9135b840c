/** The settings of one clip, in cards. A shut card shows its present setting. */

import { FoldVertical, UnfoldVertical } from 'lucide-react';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import { IconButton } from '../parts/controls/Button.tsx';
import { CardView } from './CardView.tsx';
import { ClipHead } from './ClipHead.tsx';
import { CARDS_BY_KIND, openCard, pickCard } from './cards.ts';
import { SECTIONS } from './sections.ts';

export function ClipPanel({ clip }: { clip: Clip }) {
  const t = useT();
  const asset = useStore((state) => state.project.assets[clip.assetId ?? '']);
  const sections = SECTIONS.filter(({ fits }) => fits(clip, asset));
  const cards = (CARDS_BY_KIND[clip.kind] ?? []).filter((id) => sections.some(({ card }) => card === id));
  const open = useStore((state) => openCard(state, clip, cards));
  const all = open === 'all';
  return (
    <>
      <ClipHead clip={clip} thumb={asset?.thumb}>
        {cards.length > 1 && (
          <IconButton
            small
            icon={all ? FoldVertical : UnfoldVertical}
            label={t(all ? 'foldOne' : 'foldAll')}
            active={all}
            onClick={() => pickCard(clip, all ? cards[0]! : 'all')}
          />
        )}
      </ClipHead>
      {cards.map((id) => (
        <CardView key={id} id={id} clip={clip} open={all || open === id} alone={open === id}>
          {sections
            .filter(({ card }) => card === id)
            .map((row) => (
              <row.Section key={SECTIONS.indexOf(row)} clip={clip} />
            ))}
        </CardView>
      ))}
    </>
  );
}
