/** One property of the picked clip: its name, its value at the playhead, and its keyframes. */

import { useLayoutEffect, useRef } from 'react';
import { hex, toHex } from '#shared/color/rgb.ts';
import type { Keyframe } from '#shared/motion/keyframes.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { set, toggleKeyGraph, useStore } from '#window/state/store.ts';
import { ColorField } from '../../parts/controls/ColorField.tsx';
import { KeyButton } from '../../parts/controls/KeyButton.tsx';
import { type KeyRow, setShownValue } from '../../parts/controls/keyedValues.ts';
import { PropNumber } from '../../parts/controls/PropSlider.tsx';
import { usePropNow } from '../../parts/controls/usePropNow.ts';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { usePixelRatio } from '../../parts/pictures/canvas.ts';
import timeline from '../Timeline.module.css';
import { drawnFrom, drawnWidth, useNearTimeline, useTimelineView } from '../view.ts';
import css from './KeyRows.module.css';
import { type KeyMarks, paintMarks } from './marks.ts';
import { KF_ROW_H } from './rows.ts';

type ValueProps = { clip: Clip; row: KeyRow };

/**
 * The field works with a hex string and the property with the value behind it, so `toHex` converts
 * on the way in and `hex` on the way out.
 */
function Colour({ clip, row }: ValueProps) {
  const t = useT();
  const value = usePropNow(clip, row.prop);
  return (
    <ColorField
      label={t(row.label)}
      value={toHex(value)}
      onChange={(colour) => setShownValue(row, clip, hex(colour))}
    />
  );
}

type PropertyRowProps = ValueProps & {
  list: Keyframe[] | undefined;
  /**
   * Objects out of `list` itself, not copies.
   */
  picked: ReadonlySet<Keyframe>;
  /** The value graph shows it. */
  graphed: boolean;
};

/**
 * The lane's element is there even when its canvas is not, because `useNearTimeline` needs it to
 * tell whether the row is near. The canvas is mounted only for a row that is near and has a list.
 */
export function PropertyRow({ clip, row, list, picked, graphed }: PropertyRowProps) {
  const t = useT();
  const lane = useRef<HTMLDivElement>(null);
  const near = useNearTimeline(lane);
  const name = t(row.label);
  const showGraph = () => {
    // The property is set first, so that the graph opens on this row. With the graph open on
    // another row, `graphed` is false here, so the call passes true and the graph changes over
    // instead of closing. A click on the graphed row passes false.
    set({ graphProp: row.prop });
    toggleKeyGraph(!graphed);
  };
  return (
    <div className={css.row} style={{ height: KF_ROW_H }}>
      <div className={timeline.header}>
        <button
          type="button"
          className={css.name}
          dir="auto"
          aria-pressed={graphed}
          {...tip(`${name}: ${t('cvShowHint')}`)}
          onClick={showGraph}
        >
          {name}
        </button>
        {row.colour ? <Colour clip={clip} row={row} /> : <PropNumber clip={clip} prop={row.prop} />}
        <KeyButton clip={clip} prop={row.prop} />
      </div>
      <div ref={lane} className={timeline.lane} data-prop={row.prop}>
        {list && near && <LaneMarks clip={clip} list={list} picked={picked} />}
      </div>
    </div>
  );
}

type LaneMarksProps = Pick<KeyMarks, 'clip' | 'list' | 'picked'>;

function LaneMarks(props: LaneMarksProps) {
  const box = useRef<HTMLCanvasElement>(null);
  const painted = useRef<KeyMarks | null>(null);
  const pps = useStore((state) => state.pps);
  const from = useTimelineView(drawnFrom);
  const width = useTimelineView(drawnWidth);
  const ratio = usePixelRatio();
  // Has no dependency list, so it runs after every render and before the browser paints.
  // `paintMarks` gets the marks of the last painting beside the new ones, and null the first time.
  // They are stored only after painting, or it would be given the new marks twice.
  useLayoutEffect(() => {
    if (!box.current) return;
    const marks = { ...props, from, width, pps, ratio };
    paintMarks(box.current, marks, painted.current);
    painted.current = marks;
  });
  // Covers only the stretch that is drawn, not the whole lane: from 800 with a width of 1500, it
  // reaches from 800px to 2300px.
  return <canvas ref={box} className={css.marks} style={{ left: from, width, height: KF_ROW_H }} />;
}
