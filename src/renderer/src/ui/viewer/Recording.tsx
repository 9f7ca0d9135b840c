/** What lies over the picture while the voice is recorded: the countdown, and then how long it has been running. */

import { clock } from '#shared/timecode.ts';
import { useStore } from '#window/state/store.ts';
import css from './Viewer.module.css';

export function Recording() {
  const phase = useStore((state) => state.recPhase);
  if (phase === 'count') return <Countdown />;
  return phase === 'live' && <Badge />;
}

function Countdown() {
  const count = useStore((state) => state.recCount);
  return (
    <div className={css.countdown}>
      <b key={count}>{count}</b>
    </div>
  );
}

function Badge() {
  const length = useStore((state) => clock(state.playhead - state.recStart));
  return (
    <div className={`${css.badge} ltr`}>
      <i /> REC {length}
    </div>
  );
}
