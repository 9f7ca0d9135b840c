/** The timeline's tools. */

import { useT } from '#window/i18n/index.ts';
import { leastZoom, MAX_ZOOM, useStore } from '#window/state/store.ts';
import type { ButtonId } from '../commands.ts';
import { PaneMax } from '../frame/PaneMax.tsx';
import { CommandButton } from '../parts/input/CommandButton.tsx';
import { tip } from '../parts/panels/Tooltip.tsx';
import { MicButton } from './sound/MicButton.tsx';
import css from './Toolbar.module.css';
import { zoomAround } from './view.ts';

export function Toolbar() {
  const t = useT();
  const marked = useStore(({ project }) => project.rangeIn != null || project.rangeOut != null);
  const groups: ButtonId[][] = [
    ['selectMode', 'splitMode'],
    ['split', 'deleteLeft', 'deleteRight', 'duplicate', 'delete'],
    ['snapping', 'magnet', 'rippleTrim', 'addMarker', 'keyRows'],
    ['markIn', 'markOut', 'markClip', ...(marked ? (['clearRange'] as const) : [])],
  ];
  return (
    <div className={css.toolbar} role="toolbar" aria-label={t('timeline')}>
      {groups.map((ids) => (
        <div key={ids[0]} className={css.group}>
          {ids.map((id) => (
            <CommandButton key={id} id={id} />
          ))}
        </div>
      ))}
      <div className={css.group}>
        <MicButton />
        <CommandButton id="meterToggle" />
      </div>
      <div className={css.zoom}>
        <CommandButton id="fitTimeline" />
        <CommandButton id="zoomOut" />
        <ZoomSlider />
        <CommandButton id="zoomIn" />
        <PaneMax pane="timeline" />
      </div>
    </div>
  );
}

function ZoomSlider() {
  const t = useT();
  const pps = useStore((state) => state.pps);
  const low = useStore((state) => Math.log(leastZoom(state.project)));
  const high = Math.log(MAX_ZOOM);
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
