/** The pane with everything that can be put into the film, with a tab for each kind. */

import { Bookmark, Image, type LucideIcon, MessageSquareText, Music, Palette, Shapes, Type } from 'lucide-react';
import { type ComponentType, useLayoutEffect, useRef } from 'react';
import { type TextKey, useDir, useT } from '#window/i18n/index.ts';
import { get, set, useStore } from '#window/state/store.ts';
import { PaneMax } from '../frame/PaneMax.tsx';
import { hasPicked } from '../frame/presses.ts';
import { lazyPart } from '../parts/panels/lazyPart.tsx';
import { tip } from '../parts/panels/Tooltip.tsx';
import { typeInto } from '../viewer/typeInto.ts';
import css from './MediaBin.module.css';
import { MediaTab } from './media/MediaTab.tsx';
import { NotTaken } from './NotTaken.tsx';

type Tab = {
  id: string;
  icon: LucideIcon;
  label: TextKey;
  /** One line that says what the tab holds. */
  line: TextKey;
  tint: string;
  Body: ComponentType;
};

const TABS: readonly Tab[] = [
  { id: 'media', icon: Image, label: 'media', line: 'binLine_media', tint: 'var(--tab-media)', Body: MediaTab },
  {
    id: 'text',
    icon: Type,
    label: 'text',
    line: 'binLine_text',
    tint: 'var(--tab-text)',
    Body: lazyPart((parts) => parts.TextTab),
  },
  {
    id: 'color',
    icon: Palette,
    label: 'colorTab',
    line: 'binLine_color',
    tint: 'var(--tab-color)',
    Body: lazyPart((parts) => parts.LutBrowser),
  },
  {
    id: 'sfx',
    icon: Music,
    label: 'sfxTab',
    line: 'binLine_sfx',
    tint: 'var(--tab-sfx)',
    Body: lazyPart((parts) => parts.SfxPanel),
  },
  {
    id: 'icons',
    icon: Shapes,
    label: 'iconsTab',
    line: 'binLine_icons',
    tint: 'var(--tab-icons)',
    Body: lazyPart((parts) => parts.IconsPanel),
  },
  {
    id: 'mine',
    icon: Bookmark,
    label: 'mineTab',
    line: 'binLine_mine',
    tint: 'var(--tab-mine)',
    Body: lazyPart((parts) => parts.LibraryPanel),
  },
  {
    id: 'talk',
    icon: MessageSquareText,
    label: 'talkTab',
    line: 'binLine_talk',
    tint: 'var(--tab-talk)',
    Body: lazyPart((parts) => parts.TranscriptPanel),
  },
];

/** A double click on a card adds a clip, whose words can then be typed. */
function typeIntoAdded(): void {
  if (hasPicked()) typeInto(get().selection[0] ?? '');
}

export function MediaBin() {
  const t = useT();
  const dir = useDir();
  const chosen = useStore((state) => TABS.find((tab) => tab.id === state.binTab) ?? TABS[0]!);
  return (
    <section className={css.pane} dir={dir} onDoubleClick={typeIntoAdded}>
      <Rail chosen={chosen} />
      <div className={css.body}>
        <header className={css.bar}>
          <h2>{t(chosen.label)}</h2>
          <p>{t(chosen.line)}</p>
          <PaneMax pane="bin" />
        </header>
        <NotTaken />
        <chosen.Body />
      </div>
    </section>
  );
}

function Rail({ chosen }: { chosen: Tab }) {
  const t = useT();
  const button = useRef<HTMLButtonElement>(null);
  const shown = useRef(chosen);
  useLayoutEffect(() => {
    // Commands choose tabs too, which may be out of view.
    if (shown.current !== chosen) button.current?.scrollIntoView({ block: 'nearest' });
    shown.current = chosen;
  }, [chosen]);
  return (
    <nav className={css.rail}>
      {TABS.map((tab) => (
        <button
          key={tab.id}
          ref={tab === chosen ? button : null}
          type="button"
          aria-current={tab === chosen}
          style={{ '--tint': tab.tint }}
          {...tip(t(tab.label))}
          onClick={() => set({ binTab: tab.id })}
        >
          <tab.icon size={18} strokeWidth={1.75} />
          <span>{t(tab.label)}</span>
        </button>
      ))}
    </nav>
  );
}
