/** The keyframes of the picked clip, under its track and on the same time axis. */

import { ChevronDown, ChevronRight, Diamond, X } from 'lucide-react';
import { type MouseEvent, type PointerEvent, useEffect, useMemo, useRef, useState } from 'react';
import type { Keyframe } from '#shared/motion/keyframes.ts';
import { listOf } from '#shared/motion/keyPaths.ts';
import { timeOfSecond } from '#shared/motion/ramp.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { pressItem } from '../../frame/presses.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { CommandButton } from '../../parts/input/CommandButton.tsx';
import { usePress } from '../../parts/input/gestures.ts';
import { Sheet, sheetPercent } from '../Sheet.tsx';
import timeline from '../Timeline.module.css';
import { KeyGraph } from './KeyGraph.tsx';
import css from './KeyRows.module.css';
import { keyUnder, pressKey, pressLanes } from './keyDrag.ts';
import { openKeyMenu } from './keyMenu.ts';
import { PropertyRow } from './PropertyRow.tsx';
import { type KeySection, KF_GROUP_H, KF_HEAD_H, sectionsFor } from './rows.ts';

/**
 * One shared empty set for rows without picked keyframes. A new set at each render would be a
 * different object each time, although nothing in it had changed.
 */
const NONE: ReadonlySet<Keyframe> = new Set();

/** The picked keyframes of a clip, by property. */
function usePicked(clip: Clip): ReadonlyMap<string, ReadonlySet<Keyframe>> {
  // Gives undefined for another clip's selection, not a new empty array, which would count as a
  // changed value each time the selector ran.
  const refs = store.useStore(({ keySel }) => (keySel?.clipId === clip.id ? keySel.keys : undefined));
  const fps = store.useStore((state) => state.project.fps);
  useEffect(() => store.keepKeysPicked(clip), [clip]);
  // Looks the indices up in the lists of this same clip, so that the sets hold the very objects
  // that the rows draw and can be asked by identity. Indices 0 and 2 of a property become a set of
  // `list[0]` and `list[2]`. The assertions rely on `pickedIn` naming only properties and indices
  // that this clip has.
  return useMemo(() => {
    const picked = [...store.pickedIn(clip, refs ?? [], fps)];
    return new Map(
      picked.map(([prop, indices]) => [prop, new Set(indices.map((index) => listOf(clip, prop)![index]!))]),
    );
  }, [clip, refs, fps]);
}

/**
 * Works out which sections are open and which property is graphed, and handles the pointer for all
 * rows in one place. The keyframes are painted on canvases and have no elements of their own, so
 * each handler asks `keyUnder` which one lies at the event.
 */
export function KeyRows({ clip }: { clip: Clip }) {
  const t = useT();
  const press = usePress();
  const root = useRef<HTMLDivElement>(null);
  const box = useRef<HTMLDivElement>(null);
  // Moved directly by `point`, so that following the pointer needs no render.
  const ring = useRef<HTMLElement>(null);
  const project = store.useStore((state) => state.project);
  const keyGraph = store.useStore((state) => state.keyGraph);
  const graphProp = store.useStore((state) => state.graphProp);
  const picked = usePicked(clip);
  /** The sections that the user has opened or closed. */
  const [chosen, setChosen] = useState<Record<string, boolean>>({});

  // A missing list and an empty one both count as not keyed.
  const isKeyed = (prop: string) => !!listOf(clip, prop)?.length;
  // The motion section has no head to close it with, so it is open whatever `chosen` says. Another
  // section follows the user's choice, and without one it is open while it has keyframes. A choice
  // of false therefore stays when a keyframe is added, as `??` passes over undefined but not over
  // false.
  const sections = sectionsFor(clip, project).map((section) => {
    const keyed = section.rows.some(({ prop }) => isKeyed(prop));
    return { section, keyed, open: section.id === 'motion' || (chosen[section.id] ?? keyed) };
  });
  const shown = sections.flatMap(({ open, section }) => (open ? section.rows : []));
  // Searches only the rows in open sections: first the property asked for, then one with picked
  // keyframes, then one with any, then the first row. If `graphProp` lies in a section that gets
  // closed, the graph moves on to the next match and returns when the section is opened again.
  const graphed = keyGraph
    ? (shown.find(({ prop }) => prop === graphProp) ??
      shown.find(({ prop }) => picked.has(prop)) ??
      shown.find(({ prop }) => isKeyed(prop)) ??
      shown[0])
    : undefined;

  const onPointerDown = (event: PointerEvent) => {
    const inLane = event.target instanceof Element && event.target.closest(`.${timeline.lane}`);
    // Only the main button in a lane starts a drag. Presses in the header column are left to the
    // buttons and fields there.
    if (event.button !== 0 || !inLane || !root.current || !box.current) return;
    event.preventDefault();
    const key = keyUnder(event, clip);
    if (key) pressKey(event, clip, key.ref, press);
    else pressLanes(event, clip, root.current, box.current, press);
  };
  /** Shows what a press would take hold of. */
  const point = (key: ReturnType<typeof keyUnder>) => {
    if (!root.current || !ring.current) return;
    // Comes before the return, so that a null key also takes the mark away. The ring then keeps
    // its last position.
    root.current.toggleAttribute('data-over', key !== null);
    if (!key) return;
    const { top } = root.current.getBoundingClientRect();
    // The keyframe's time is on the clip's own clock and has to become timeline time before it is
    // scaled: 3 s on the timeline at 100 pixels per second is 300px. The scale is read at the
    // moment of the move.
    ring.current.style.left = `${timeOfSecond(clip, key.ref.t) * store.get().pps}px`;
    // From window coordinates to the rows' own: a middle at 420 with the rows' top at 400 gives
    // 20px.
    ring.current.style.top = `${key.middle - top}px`;
  };
  const onDoubleClick = (event: MouseEvent) => {
    const key = keyUnder(event, clip);
    if (key) store.seek(timeOfSecond(clip, key.ref.t));
  };
  const onContextMenu = (event: MouseEvent) => {
    // Comes before the search, so that the browser's own menu stays away from empty places too.
    event.preventDefault();
    const key = keyUnder(event, clip);
    if (key) openKeyMenu(event, clip, key.ref, t);
  };

  // `pressItem` is called in the capture phase, so it also hears presses that the head's tools
  // keep from bubbling. While a button is down, `point` gets null and the ring does not follow a
  // drag. The graph is a sibling of the rows, so its presses do not reach these handlers.
  return (
    <>
      <div
        ref={root}
        className={css.rows}
        data-still
        data-key-rows
        onPointerDownCapture={() => pressItem(store.deleteKeys)}
        onPointerDown={onPointerDown}
        onPointerMove={(event) => point(event.buttons ? null : keyUnder(event, clip))}
        onPointerLeave={() => point(null)}
        onDoubleClick={onDoubleClick}
        onContextMenu={onContextMenu}
      >
        <div className={css.back}>
          <Sheet>
            <i style={{ left: sheetPercent(clip.start), width: sheetPercent(clip.duration) }} />
          </Sheet>
        </div>
        <Head keyed={sections.some((one) => one.keyed)} />
        {sections.map(({ section, keyed, open }) => (
          <div key={section.id}>
            {section.id !== 'motion' && (
              <SectionHead
                section={section}
                keyed={keyed}
                open={open}
                onToggle={() => setChosen({ ...chosen, [section.id]: !open })}
              />
            )}
            {open &&
              section.rows.map((row) => (
                <PropertyRow
                  key={row.prop}
                  clip={clip}
                  row={row}
                  list={listOf(clip, row.prop)}
                  picked={picked.get(row.prop) ?? NONE}
                  graphed={row.prop === graphed?.prop}
                />
              ))}
          </div>
        ))}
        <div className={css.over}>
          <i ref={ring} className={css.ring} />
          <div ref={box} className={css.box} hidden />
        </div>
      </div>
      {graphed && <KeyGraph clip={clip} prop={graphed.prop} label={t(graphed.label)} project={project} />}
    </>
  );
}

/**
 * The tools lie inside a lane, so their presses are stopped here. Otherwise the rows'
 * `onPointerDown` would take them for the beginning of a drag in the lanes.
 */
function Head({ keyed }: { keyed: boolean }) {
  const t = useT();
  return (
    <div className={css.head} style={{ height: KF_HEAD_H }}>
      <div className={timeline.header}>
        <Diamond size={12} />
        <b>{t('kfTitle')}</b>
      </div>
      <div className={timeline.lane}>
        <div className={css.tools} onPointerDown={(event) => event.stopPropagation()}>
          <CommandButton id="cvEditor" small />
          <CommandButton id="keyPrev" small />
          <CommandButton id="keyNext" small />
          <IconButton small icon={X} label={t('keyRowsHint')} onClick={() => store.toggleKeyRows(false)} />
          {!keyed && <span dir="auto">{t('kfEmpty')}</span>}
        </div>
      </div>
    </div>
  );
}

type SectionHeadProps = { section: KeySection; keyed: boolean; open: boolean; onToggle: () => void };

/**
 * Holds no state: the parent decides what is open, and `onToggle` records the opposite. The number
 * is added only where there is one other than 0, to tell sections with the same label apart.
 */
function SectionHead({ section: { label, number }, keyed, open, onToggle }: SectionHeadProps) {
  const t = useT();
  const Arrow = open ? ChevronDown : ChevronRight;
  return (
    <div className={css.group} style={{ height: KF_GROUP_H }}>
      <div className={timeline.header}>
        <button type="button" aria-expanded={open} onClick={onToggle}>
          <Arrow size={12} />
          <bdi>{number ? `${t(label)} ${number}` : t(label)}</bdi>
          {keyed && <Diamond size={8} />}
        </button>
      </div>
      <div className={timeline.lane} />
    </div>
  );
}
