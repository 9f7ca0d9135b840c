/** The timeline's tools. Each group is a row of the table below. */

import {
  ArrowLeftToLine,
  ArrowRightToLine,
  Bookmark,
  ChevronsRight,
  Copy,
  createLucideIcon,
  FoldHorizontal,
  type LucideIcon,
  Magnet,
  MousePointer2,
  MoveHorizontal,
  Scissors,
  SquareSplitHorizontal,
  Trash2,
  X,
  ZoomIn,
  ZoomOut,
} from 'lucide-react';
import { type TextKey, useT } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { fitTimeline, shortcutFor } from '../commands.ts';
import { PaneMax } from '../frame/PaneMax.tsx';
import { IconButton } from '../parts/Button.tsx';
import { tip } from '../parts/Tooltip.tsx';
import css from './Toolbar.module.css';
import { zoomAround } from './view.ts';

const { get, set, useStore } = store;

const BraceOpen = createLucideIcon('brace-open', [
  ['path', { d: 'M14 4h-1a3 3 0 0 0-3 3v2.5A2.5 2.5 0 0 1 7.5 12 2.5 2.5 0 0 1 10 14.5V17a3 3 0 0 0 3 3h1', key: 'a' }],
]);
const BraceClose = createLucideIcon('brace-close', [
  [
    'path',
    { d: 'M10 4h1a3 3 0 0 1 3 3v2.500A2.5 2.5 0 0 0 16.5 12a2.5 2.5 0 0 0-2.5 2.500V17a3 3 0 0 1-3 3h-1', key: 'a' },
  ],
]);
const BracePair = createLucideIcon('brace-pair', [
  ['path', { d: 'M9 4H8a3 3 0 0 0-3 3v2.500A2.5 2.5 0 0 1 2.5 12 2.5 2.5 0 0 1 5 14.5V17a3 3 0 0 0 3 3h1', key: 'a' }],
  [
    'path',
    { d: 'M15 4h1a3 3 0 0 1 3 3v2.500a2.5 2.5 0 0 0 2.5 2.5 2.5 2.5 0 0 0-2.5 2.500V17a3 3 0 0 1-3 3h-1', key: 'b' },
  ],
]);

type State = store.EditorState;

type Tool = {
  label: TextKey;
  /** The command whose key it shows, when that has another name. */
  command?: TextKey;
  icon: LucideIcon;
  run: () => void;
  /** For switches: whether it is on. */
  active?: (state: State) => boolean;
  enabled?: (state: State) => boolean;
  shown?: (state: State) => boolean;
};

const picked = ({ selection }: State) => selection.length > 0;

const GROUPS: readonly (readonly Tool[])[] = [
  [
    {
      label: 'selectMode',
      icon: MousePointer2,
      run: () => set({ tool: 'select' }),
      active: ({ tool }) => tool === 'select',
    },
    { label: 'splitMode', icon: Scissors, run: () => set({ tool: 'split' }), active: ({ tool }) => tool === 'split' },
  ],
  [
    { label: 'split', icon: SquareSplitHorizontal, run: () => store.splitAtPlayhead() },
    { label: 'deleteLeft', icon: ArrowLeftToLine, run: () => store.trimToPlayhead('left') },
    { label: 'deleteRight', icon: ArrowRightToLine, run: () => store.trimToPlayhead('right') },
    { label: 'duplicate', icon: Copy, run: store.duplicateSelection, enabled: picked },
    { label: 'delete', icon: Trash2, run: () => store.deleteSelection(false), enabled: picked },
  ],
  [
    {
      label: 'snapping',
      icon: FoldHorizontal,
      run: () => set({ snapping: !get().snapping }),
      active: (state) => state.snapping,
    },
    { label: 'magnet', icon: Magnet, run: () => set({ magnet: !get().magnet }), active: (state) => state.magnet },
    {
      label: 'rippleTrim',
      icon: ChevronsRight,
      run: () => set({ ripple: !get().ripple }),
      active: (state) => state.ripple,
    },
    { label: 'addMarker', icon: Bookmark, run: store.toggleMarker },
  ],
  [
    { label: 'markIn', icon: BraceOpen, run: () => store.markRange('in') },
    { label: 'markOut', icon: BraceClose, run: () => store.markRange('out') },
    { label: 'markClip', icon: BracePair, run: store.markClip },
    {
      label: 'clearRange',
      icon: X,
      run: () => store.clearRange(),
      shown: ({ project }) => project.rangeIn != null || project.rangeOut != null,
    },
  ],
];

const ZOOM_STEP = 1.4;

export function Toolbar() {
  const t = useT();
  return (
    <div className={css.toolbar} role="toolbar" aria-label={t('timeline')}>
      {GROUPS.map((tools) => (
        <div key={tools[0]!.label} className={css.group}>
          {tools.map((tool) => (
            <ToolButton key={tool.label} {...tool} />
          ))}
        </div>
      ))}
      <div className={css.zoom}>
        <ToolButton label="fit" command="fitTimeline" icon={MoveHorizontal} run={fitTimeline} />
        <ToolButton label="zoomOut" icon={ZoomOut} run={() => zoomAround(1 / ZOOM_STEP)} />
        <ZoomSlider />
        <ToolButton label="zoomIn" icon={ZoomIn} run={() => zoomAround(ZOOM_STEP)} />
        <PaneMax pane="timeline" />
      </div>
    </div>
  );
}

function ToolButton({ label, command = label, icon, run, active, enabled, shown }: Tool) {
  const t = useT();
  const on = useStore((state) => active?.(state));
  const disabled = useStore((state) => enabled?.(state) === false);
  const absent = useStore((state) => shown?.(state) === false);
  if (absent) return null;
  return (
    <IconButton
      icon={icon}
      label={t(label)}
      shortcut={shortcutFor(command)}
      active={on}
      disabled={disabled}
      onClick={run}
    />
  );
}

function ZoomSlider() {
  const t = useT();
  const pps = useStore((state) => state.pps);
  const low = useStore((state) => Math.log(store.leastZoom(state.project)));
  const high = Math.log(store.MAX_ZOOM);
  return (
    <input
      type="range"
      min={low}
      max={high}
      step={0.01}
      value={Math.log(pps)}
      style={{ '--share': (Math.log(pps) - low) / (high - low) }}
      {...tip(t('timelineZoom'))}
      onChange={(event) => zoomAround(Math.exp(event.currentTarget.valueAsNumber) / pps)}
    />
  );
}
