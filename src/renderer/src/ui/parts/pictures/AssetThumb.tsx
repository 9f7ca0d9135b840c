/** The small picture of a media item. */

import { Film, Image } from 'lucide-react';
import type { Asset } from '#shared/project.ts';
import { mediaUrl } from '#window/state/store.ts';
import css from './AssetThumb.module.css';

export function AssetThumb({ asset }: { asset: Asset | undefined }) {
  const Icon = asset?.kind === 'image' ? Image : Film;
  return (
    <span className={css.thumb} data-missing={!asset || asset.missing}>
      {asset && <Icon size={15} strokeWidth={1.75} />}
      {asset?.thumb && !asset.missing && (
        <img src={mediaUrl(asset.thumb)} alt="" loading="lazy" decoding="async" draggable={false} />
      )}
    </span>
  );
}
