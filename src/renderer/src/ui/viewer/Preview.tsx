/** The viewer: the film's picture with the handles on it, and the bar that plays it. */

import { RefSide } from '../refs/RefSide.tsx';
import { Stage } from './Stage.tsx';
import { Transport } from './Transport.tsx';
import css from './Viewer.module.css';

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
