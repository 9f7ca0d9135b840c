/** Makes the shape by which a colour node selects follow what is inside it, or a face. */

import { ScanFace, SquareDashed, Unlink } from 'lucide-react';
import type { ColorLayer } from '#shared/color/grade.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { followShape, setShapeFollowSize, unfollowShape } from '#window/jobs/tracking/followShape.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { TrackStatus } from '../../parts/panels/JobStatus.tsx';
import css from './Track.module.css';

export function ShapeFollow({ clip, layer }: { clip: Clip; layer: ColorLayer }) {
  const t = useT();
  const { follow } = layer.mask.shape;
  if (clip.kind !== 'video') return null;
  if (!follow) {
    return (
      <div className={css.choices}>
        <Button icon={SquareDashed} onClick={() => followShape(clip.id, layer.id, 'inside')}>
          {t('shapeFollowInside')}
        </Button>
        <Button icon={ScanFace} onClick={() => followShape(clip.id, layer.id, 'face')}>
          {t('trackFace')}
        </Button>
      </div>
    );
  }
  return (
    <>
      <TrackStatus assetId={clip.assetId ?? ''} link={follow} />
      <Check
        label={t('trackSize')}
        checked={follow.size}
        onChange={(on) => setShapeFollowSize(clip.id, layer.id, on)}
      />
      <div className={css.choices}>
        <Button icon={Unlink} onClick={() => unfollowShape(clip.id, layer.id)}>
          {t('trackStop')}
        </Button>
      </div>
    </>
  );
}
