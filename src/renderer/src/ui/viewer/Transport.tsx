/** The bar under the picture: the time, playing, and what is shown of the picture. */

import { Activity, Columns2, type LucideIcon, Pause, Play, Smartphone } from 'lucide-react';
import type { MouseEvent, PointerEvent } from 'react';
import { useT } from '#window/i18n/index.ts';
import { get, openMenu, set, togglePlay, useStore } from '#window/state/store.ts';
import { shortcutFor } from '../commands.ts';
import { PaneMax } from '../frame/PaneMax.tsx';
import { IconButton } from '../parts/controls/Button.tsx';
import { CommandButton } from '../parts/input/CommandButton.tsx';
import { usePress } from '../parts/input/gestures.ts';
import { tip } from '../parts/panels/Tooltip.tsx';
import { safeMenuItems } from './safe/safeMenu.ts';
import { Timecode } from './Timecode.tsx';
import css from './Transport.module.css';

export function Transport() {
  return (
    <div className={css.transport}>
      <div className={css.bar}>
        <Timecode />
        <div className={css.playing}>
          <CommandButton id="firstFrame" />
          <PlayButton />
          <CommandButton id="lastFrame" />
        </div>
        <div className={css.showing}>
          <BeforeAfter />
          <SafeAreas />
          <ScopesSwitch />
          <Format />
          <PaneMax pane="preview" />
        </div>
      </div>
    </div>
  );
}

function PlayButton() {
  const t = useT();
  const playing = useStore((state) => state.playing);
  const Icon: LucideIcon = playing ? Pause : Play;
  return (
    <button type="button" className={css.play} {...tip(t('playPause'), shortcutFor('playPause'))} onClick={togglePlay}>
      <Icon size={16} strokeWidth={1.75} fill="currentColor" />
    </button>
  );
}

/** Shows the picture without its colour work for as long as it is held. */
function BeforeAfter() {
  const t = useT();
  const press = usePress();
  const bypassed = useStore((state) => state.bypassColor);
  const release = () => set({ bypassColor: false });
  const hold = (event: PointerEvent) => {
    if (event.button !== 0) return;
    set({ bypassColor: true });
    press(event, { gesture: false, onMove: () => {}, onEnd: release });
  };
  return (
    <IconButton
      icon={Columns2}
      label={t('beforeAfter')}
      active={bypassed}
      onPointerDown={hold}
      onPointerLeave={release}
      onKeyDown={({ key }) => (key === ' ' || key === 'Enter') && set({ bypassColor: true })}
      onKeyUp={release}
      onBlur={release}
    />
  );
}

function SafeAreas() {
  const t = useT();
  const hasGuide = useStore((state) => state.safeGuide !== 'off');
  const choose = ({ detail, clientX, clientY, currentTarget }: MouseEvent) => {
    // A press by keyboard has no place.
    const { left, top } = currentTarget.getBoundingClientRect();
    openMenu(detail ? clientX : left, detail ? clientY : top, safeMenuItems(t));
  };
  return <IconButton icon={Smartphone} label={t('safeGuides')} active={hasGuide} onClick={choose} />;
}

function ScopesSwitch() {
  const t = useT();
  const open = useStore((state) => state.scopesOpen);
  return (
    <IconButton
      icon={Activity}
      label={t('scopes')}
      active={open}
      onClick={() => set({ scopesOpen: !get().scopesOpen })}
    />
  );
}

function Format() {
  const format = useStore(({ project: { width, height, fps } }) => `${width}×${height} · ${fps}fps`);
  return <span className={`${css.format} ltr`}>{format}</span>;
}
