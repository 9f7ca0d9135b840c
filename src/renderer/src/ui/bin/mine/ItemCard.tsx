/** An item of the library, to press or to drag onto the timeline. */

import { Bookmark, Pencil, Star, X } from 'lucide-react';
import { memo, useState } from 'react';
import { itemKinds, type LibraryItem } from '#shared/library.ts';
import { clock } from '#shared/timecode.ts';
import { useT } from '#window/i18n/index.ts';
import {
  insertLibraryItem,
  mediaUrl,
  removeLibraryItem,
  renameLibraryItem,
  toggleLibraryFav,
} from '#window/state/store.ts';
import { pressOnce } from '../../frame/secondPress.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { NameBox } from '../../parts/controls/NameBox.tsx';
import { LIBRARY_MIME } from '../../timeline/drops.ts';
import { CardPicture } from './CardPicture.tsx';
import css from './Mine.module.css';

export const ItemCard = memo(function ItemCard({ item }: { item: LibraryItem }) {
  const t = useT();
  const [isNaming, setNaming] = useState(false);
  const { id, name, clips, duration, fav, thumb, thumbPath } = item;
  const isSound = itemKinds(item).get('audio') === clips.length;
  return (
    <li
      className={css.card}
      draggable={!isNaming}
      onDragStart={({ dataTransfer }) => {
        dataTransfer.setData(LIBRARY_MIME, id);
        dataTransfer.effectAllowed = 'copy';
      }}
    >
      <button
        type="button"
        className={css.picture}
        aria-label={name}
        data-tip={t('libAddHint')}
        aria-description={t('libAddHint')}
        onClick={({ currentTarget }) => pressOnce(currentTarget, insertLibraryItem(id))}
      >
        <CardPicture src={thumb ?? (thumbPath && mediaUrl(thumbPath))} icon={Bookmark} />
        {isSound && <i>♪</i>}
        <small className="ltr">
          {clips.length > 1 && `${clips.length} · `}
          {clock(duration)}
        </small>
      </button>
      <div className={css.actions}>
        <IconButton small icon={Star} label={t('favourite')} active={!!fav} onClick={() => toggleLibraryFav(id)} />
        <IconButton small icon={Pencil} label={t('libRename')} onClick={() => setNaming(true)} />
        <IconButton small icon={X} label={t('remove')} onClick={() => removeLibraryItem(id)} />
      </div>
      {isNaming ? (
        <NameBox
          label={t('libName')}
          name={name}
          onDone={(typed) => {
            if (typed !== null) renameLibraryItem(id, typed);
            setNaming(false);
          }}
        />
      ) : (
        <b dir="auto">{name}</b>
      )}
    </li>
  );
});
