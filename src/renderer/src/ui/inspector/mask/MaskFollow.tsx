/** Letting a mask follow something in its own video. */

import { ScanFace, SquareDashed, Unlink } from 'lucide-react';
import type { Mask } from '#shared/layers/mask.ts';
import type { Clip } from '#shared/project.ts';
import type { FollowLink } from '#shared/tracking/follow.ts';
import { trackJobKey } from '#shared/tracking/neededTracks.ts';
import { useT } from '#window/i18n/index.ts';
import { followMask, unfollowMask } from '#window/jobs/tracking/followShape.ts';
import { useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { TrackStatus } from '../../parts/panels/JobStatus.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import css from './Mask.module.css';

export function MaskFollow({ clip, mask }: { clip: Clip; mask: Mask }) {
  const t = useT();
  const { follow } = mask;
  return (
    <>
      <div className={css.follow}>
        <span>{t('maskFollow')}</span>
        <Button icon={ScanFace} onClick={() => followMask(clip.id, mask.id, 'face')}>
          {t('trackFace')}
        </Button>
        <Button icon={SquareDashed} onClick={() => followMask(clip.id, mask.id, 'inside')}>
          {t('maskFollowInside')}
        </Button>
        {follow && (
          <Button icon={Unlink} onClick={() => unfollowMask(clip.id, mask.id)}>
            {t('maskFollowOff')}
          </Button>
        )}
      </div>
      {follow && <Status assetId={clip.assetId ?? ''} follow={follow} />}
    </>
  );
}

function Status({ assetId, follow }: { assetId: string; follow: Pick<FollowLink, 'track' | 'pending'> }) {
  const t = useT();
  const job = useStore((state) => state.trackJobs[trackJobKey(assetId, follow.track)]);
  if (job?.error) return <Alert>{t('maskTrackFailed')}</Alert>;
  if (!job && !follow.pending) return <Note>{t('maskFollowing')}</Note>;
  return <TrackStatus assetId={assetId} link={follow} />;
}
