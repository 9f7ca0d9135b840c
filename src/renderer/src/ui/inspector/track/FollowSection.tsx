/** Makes a clip follow a face or an object in the video under it. */

import { Unlink } from 'lucide-react';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { followFace, setFollowSize, unfollow } from '#window/jobs/tracking/follow.ts';
import { useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Check } from '../../parts/controls/Check.tsx';
import { TrackStatus } from '../../parts/panels/JobStatus.tsx';
import { Section } from '../../parts/panels/Section.tsx';
import { PickSubject } from './PickSubject.tsx';
import css from './Track.module.css';

export function FollowSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, follow } = clip;
  const assetId = useStore(({ project }) => project.clips[follow?.clipId ?? '']?.assetId);
  return (
    <Section title={t('tracking')}>
      {follow ? (
        <>
          <TrackStatus assetId={assetId ?? ''} link={follow} />
          <Check label={t('trackSize')} checked={follow.size} onChange={(on) => setFollowSize(id, on)} />
          <div className={css.choices}>
            <Button icon={Unlink} onClick={() => unfollow(id)}>
              {t('trackStop')}
            </Button>
          </div>
        </>
      ) : (
        <PickSubject faceLabel="trackFace" onFace={() => followFace(id)} box={id} hint="trackHint" />
      )}
    </Section>
  );
}
