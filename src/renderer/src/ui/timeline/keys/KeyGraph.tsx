/** The value graph of one property under the key rows: its name and range, and its curve to work on. */

import { ChartSpline } from 'lucide-react';
import { type CSSProperties, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { EXTRA } from '#shared/motion/extraProps.ts';
import type { Keyframe } from '#shared/motion/keyframes.ts';
import { listOf } from '#shared/motion/keyPaths.ts';
import { clamp } from '#shared/numbers.ts';
import type { Clip, Project } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { deleteKeys, useStore } from '#window/state/store.ts';
import { pressItem } from '../../frame/presses.ts';
import { Sheet, sheetPercent } from '../Sheet.tsx';
import timeline from '../Timeline.module.css';
import { HEADER_WIDTH, timelineArea } from '../timelineArea.ts';
import { CurveLibrary } from './CurveLibrary.tsx';
import { GraphPlot } from './GraphPlot.tsx';
import { GRAPH_HEIGHT, rangeOf, type ValueRange } from './graph.ts';
import css from './KeyGraph.module.css';

const NO_KEYS: Keyframe[] = [];

type KeyGraphProps = { clip: Clip; prop: string; label: string; project: Project };

export function KeyGraph({ clip, prop, label, project }: KeyGraphProps) {
  const t = useT();
  const row = useRef<HTMLDivElement>(null);
  const [library, setLibrary] = useState<CSSProperties | null>(null);
  const list = listOf(clip, prop) ?? NO_KEYS;
  const whole = useMemo(() => rangeOf(list), [list]);
  /** While something is dragged, the range that the graph had at the press. */
  const [held, setHeld] = useState<ValueRange | null>(null);
  const range = held ?? whole;

  const colour = EXTRA[prop]?.colour;
  const plotted = list.length > 0 && !colour;
  return (
    <div
      ref={row}
      className={css.graph}
      style={{ height: GRAPH_HEIGHT }}
      data-still
      onPointerDown={() => pressItem(deleteKeys)}
    >
      <div className={timeline.header}>
        <div className={css.head}>
          <b>
            <ChartSpline size={14} strokeWidth={1.75} />
            <bdi>{label}</bdi>
          </b>
          <button
            type="button"
            aria-pressed={library !== null}
            onClick={() => setLibrary(library ? null : placeAbove(row.current))}
          >
            {t('cvLibrary')}
          </button>
          {plotted && (
            <>
              <small className="ltr">{range.high.toFixed(1)}</small>
              <small className="ltr">{range.low.toFixed(1)}</small>
            </>
          )}
        </div>
      </div>
      <div className={timeline.lane}>
        <Sheet>
          <i className={css.span} style={{ left: sheetPercent(clip.start), width: sheetPercent(clip.duration) }} />
        </Sheet>
        {plotted ? (
          <GraphPlot {...{ clip, prop, list, range }} fps={project.fps} onHold={setHeld} />
        ) : (
          <Note start={clip.start}>{t(colour ? 'cvColour' : 'cvNoKeys')}</Note>
        )}
      </div>
      {library &&
        createPortal(
          <CurveLibrary style={library} onClose={() => setLibrary(null)} />,
          // In the pane, it is hidden and out of reach together with the timeline.
          timelineArea.current?.closest('[data-pane]') ?? document.body,
        )}
    </div>
  );
}

/** Says why there is no curve, where the clip begins. */
function Note({ start, children }: { start: number; children: string }) {
  const left = useStore((state) => start * state.pps);
  return (
    <p className={css.note} style={{ marginLeft: left }} dir="auto">
      {children}
    </p>
  );
}

/** Room that the library keeps to the window's edges and to the graph, in pixels. */
const GAP = 4;

/** The library's place: above the graph, at the beginning of the lanes that are in view. */
function placeAbove(row: HTMLElement | null): CSSProperties {
  const top = row?.getBoundingClientRect().top ?? 0;
  const left = timelineArea.current?.getBoundingClientRect().left ?? 0;
  const height = clamp(top - 50, 180, 430);
  return { left: left + HEADER_WIDTH + 6, top: Math.max(GAP, top - height - GAP), height };
}
