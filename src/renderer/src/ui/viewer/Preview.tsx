/** The viewer: the film's picture with the handles on it, and the bar that plays it. */

import { useStore } from '#window/state/store.ts';
import { lazyPart } from '../parts/panels/lazyPart.tsx';
import { EmptyStage } from './EmptyStage.tsx';
import { Transport } from './Transport.tsx';
import css from './Viewer.module.css';

const Stage = lazyPart((parts) => parts.Stage, DarkStage);
const RefSide = lazyPart((parts) => parts.RefSide);

export function Preview() {
  return (
    <section className={css.viewer}>
      <div className={css.room}>
        <Stage />
        <RefSide />
      </div>
      <Transport />
    </section>
  );
}

/** The stage until the engine can draw: it looks as it does before its first picture. */
function DarkStage() {
  const width = useStore((state) => state.project.width);
  const height = useStore((state) => state.project.height);
  return (
    <div className={css.stage} data-dark>
      <div className={css.frame} style={{ '--width': width, '--height': height }} />
      <EmptyStage />
    </div>
  );
}
