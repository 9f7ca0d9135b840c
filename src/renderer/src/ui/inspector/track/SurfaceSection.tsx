/** Pins a clip onto a flat surface in the video under it. */

import { Unlink } from 'lucide-react';
import { useState } from 'react';
import type { Clip } from '#shared/project.ts';
import { trackJobKey } from '#shared/tracking/neededTracks.ts';
import { fill, useT } from '#window/i18n/index.ts';
import { pinState, startSurface, unpin } from '#window/jobs/tracking/surface.ts';
import { useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import css from './Track.module.css';

export function SurfaceSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, pin } = clip;
  const isMarking = useStore((state) => state.surfaceEdit?.clipId === id);
  const state = useStore((all) => pinState(all, clip));
  const [isRefused, setRefused] = useState(false);
  return (
    <Section title={t('sfTitle')}>
      <Note>{t(pin ? 'sfHintPinned' : 'sfHint')}</Note>
      {isMarking ? (
        <Note>{t('sfDragHint')}</Note>
      ) : (
        <div className={css.choices}>
          <Button
            look={pin ? 'plain' : 'primary'}
            disabled={state === 'waiting'}
            onClick={() => setRefused(startSurface(id) !== null)}
          >
            {t(pin ? 'sfFix' : 'sfChoose')}
          </Button>
          {pin && (
            <Button icon={Unlink} onClick={() => unpin(id)}>
              {t('sfOff')}
            </Button>
          )}
        </div>
      )}
      {isRefused && <Alert>{t('sfNoFootage')}</Alert>}
      {state === 'waiting' && <Progress clip={clip} />}
      {state === 'failed' && <Alert>{t('sfFailed')}</Alert>}
      {state === 'there' && <Note>{fill(t('sfReady'), pin!.fixes.length)}</Note>}
    </Section>
  );
}

function Progress({ clip: { pin } }: { clip: Clip }) {
  const t = useT();
  const asset = useStore(({ project }) => project.assets[project.clips[pin?.footage ?? '']?.assetId ?? '']);
  const done = useStore(({ trackJobs }) => trackJobs[trackJobKey(asset?.id ?? '', pin?.track ?? '')]?.progress ?? 0);
  if (asset?.missing) return <Alert>{t('missing')}</Alert>;
  return <Note>{fill(t('sfFollowing'), Math.round(done * 100))}</Note>;
}
