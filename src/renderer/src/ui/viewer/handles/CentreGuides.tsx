/** The frame's centre lines, shown while a dragged clip snaps to them. */

import { create } from 'zustand';
import css from '../Viewer.module.css';

const useGuides = create(() => ({ vertical: false, horizontal: false }));

export function showCentreGuides(vertical: boolean, horizontal: boolean): void {
  useGuides.setState({ vertical, horizontal });
}

export function CentreGuides() {
  const { vertical, horizontal } = useGuides();
  return (
    <>
      {vertical && <i className={css.guide} data-line="vertical" />}
      {horizontal && <i className={css.guide} data-line="horizontal" />}
    </>
  );
}
