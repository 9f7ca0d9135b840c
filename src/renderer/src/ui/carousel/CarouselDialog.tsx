/** Picking the pictures and videos of a carousel, and for a new one its style. */

import { GalleryHorizontalEnd } from 'lucide-react';
import { useState } from 'react';
import { MAX_ITEMS } from '#shared/layers/carousel.ts';
import { fill, useT } from '#window/i18n/index.ts';
import { addCarouselClip, get, setCarouselItems, useStore } from '#window/state/store.ts';
import { Button } from '../parts/controls/Button.tsx';
import { Dialog } from '../parts/panels/Dialog.tsx';
import { AssetThumb } from '../parts/pictures/AssetThumb.tsx';
import css from './Carousel.module.css';
import { StyleCards } from './StyleCards.tsx';

export function CarouselDialog({ onClose }: { onClose: () => void }) {
  const t = useT();
  const assets = useStore((state) => state.project.assets);
  // Read once, when the dialog opens, so a later change of carouselPick can't switch between
  // editing and creating halfway. Null means that a new carousel is made.
  const [clipId] = useState(() => get().carouselPick?.clipId ?? null);
  // Pictures that have left the project since they were put on a card are dropped here. The order
  // of the ids is the order of the cards.
  const [picked, setPicked] = useState(
    () => get().carouselPick?.picked.filter((id) => id in get().project.assets) ?? [],
  );
  const [style, setStyle] = useState('cylinder');
  const usable = Object.values(assets).filter(({ kind, missing }) => kind !== 'audio' && !missing);

  const toggle = (id: string) => {
    // Takes out every occurrence of the picture, even if it stood on several cards; the ones after
    // it move up. At MAX_ITEMS a further pick does nothing, but taking one out still works.
    if (picked.includes(id)) setPicked(picked.filter((other) => other !== id));
    else if (picked.length < MAX_ITEMS) setPicked([...picked, id]);
  };
  const save = () => {
    // An existing carousel gets new items and keeps its look, which is why the styles are shown
    // just for a new one.
    if (clipId) setCarouselItems(clipId, picked);
    else addCarouselClip(picked, style);
    onClose();
  };
  return (
    <Dialog
      icon={GalleryHorizontalEnd}
      title={t('carousel')}
      line={t('mhCarousel')}
      width={720}
      onClose={onClose}
      footer={
        <>
          <span className={css.count}>
            <bdi className="ltr">
              {picked.length} / {MAX_ITEMS}
            </bdi>
          </span>
          <Button onClick={onClose}>{t('cancel')}</Button>
          <Button look="primary" disabled={!picked.length} onClick={save}>
            {t(clipId ? 'carouselSave' : 'carouselCreate')}
          </Button>
        </>
      }
    >
      <p className={css.hint}>{usable.length ? fill(t('carouselPickHint'), MAX_ITEMS) : t('carouselNoMedia')}</p>
      <div className={css.media}>
        {usable.map((asset) => {
          // Counts from 1, and 0 means not picked, since indexOf gives -1 then. A picture on
          // several cards shows its first place.
          const place = picked.indexOf(asset.id) + 1;
          return (
            <button
              key={asset.id}
              type="button"
              aria-pressed={place > 0}
              data-tip={asset.name}
              onClick={() => toggle(asset.id)}
            >
              <AssetThumb asset={asset} />
              {place > 0 && <i>{place}</i>}
              <span dir="auto">{asset.name}</span>
            </button>
          );
        })}
      </div>
      {!clipId && usable.length > 0 && (
        <>
          <h3 className={css.title}>{t('carouselStyles')}</h3>
          <StyleCards chosen={style} onPick={setStyle} />
        </>
      )}
    </Dialog>
  );
}
