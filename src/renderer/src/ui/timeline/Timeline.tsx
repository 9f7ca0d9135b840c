/** The timeline: the open sequence's tracks over time, its tools, and the tabs of the other sequences. */

import { useEffect } from 'react';
import { seqDuration } from '#shared/timeline/sequences.ts';
import { useT } from '#window/i18n/index.ts';
import { get, setZoom, useStore } from '#window/state/store.ts';
import { SequenceTabs } from '../sequences/SequenceTabs.tsx';
import { LevelMeter } from './sound/LevelMeter.tsx';
import css from './Timeline.module.css';
import { Toolbar } from './Toolbar.tsx';
import { TrackArea } from './TrackArea.tsx';

export function Timeline() {
  const sequence = useStore((state) => state.project.seqId);
  const meterShown = useStore((state) => state.meterShown);
  return (
    <section className={css.timeline}>
      <SequenceTabs />
      <Toolbar />
      <div className={css.body}>
        <TrackArea key={sequence} />
        <EmptyHint />
        {meterShown && <LevelMeter />}
      </div>
    </section>
  );
}

function EmptyHint() {
  const t = useT();
  const empty = useStore((state) => seqDuration(state.project.clips) === 0);
  useEffect(() => {
    // An empty timeline has narrower limits: at the zoom that showed hours, the next clip would be too small to see.
    if (empty) setZoom(get().pps);
  }, [empty]);
  return (
    empty && (
      <p className={css.hint} dir="auto">
        {t('timelineHint')}
      </p>
    )
  );
}
