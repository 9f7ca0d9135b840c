/** The tabs over the timeline: one for each sequence that was opened. */

import { Plus, X } from 'lucide-react';
import { type DragEvent, type KeyboardEvent, useEffect, useRef } from 'react';
import { useT } from '#window/i18n/index.ts';
import { closeSequenceTab, moveSequenceTab, openMenu, openSequence, set, useStore } from '#window/state/store.ts';
import { IconButton } from '../parts/controls/Button.tsx';
import { onEnterOrSpace } from './onEnterOrSpace.ts';
import { RenameBox } from './RenameBox.tsx';
import css from './Sequences.module.css';
import { TAB_MIME } from './sequenceDrag.ts';
import { sequenceMenu } from './sequenceMenu.ts';
import { formatLine, useSequence } from './useSequence.ts';

/** The arrow keys go from tab to tab. */
function goToTab({ key, target }: KeyboardEvent<HTMLElement>): void {
  // Key presses also bubble up from the name field and the close button inside a tab. They give
  // null here, so the arrows still move the caret while a name is typed.
  const tab = target instanceof Element && target.matches('[role="tab"]') ? target : null;
  // Other keys find no entry, and at the first tab there is no element before it. The check below
  // then leaves the focus alone. Moving the focus doesn't open a sequence; Enter or Space does.
  const next = { ArrowLeft: tab?.previousElementSibling, ArrowRight: tab?.nextElementSibling }[key];
  if (next instanceof HTMLElement) next.focus();
}

export function SequenceTabs() {
  const t = useT();
  const tabs = useStore((state) => state.project.openTabs);
  return (
    <div
      className={css.tabs}
      role="tablist"
      aria-label={t('sequences')}
      onKeyDown={goToTab}
      onWheel={(event) => event.currentTarget.scrollBy({ left: event.deltaY })}
    >
      {tabs.map((id, index) => (
        <Tab key={id} id={id} index={index} closable={tabs.length > 1} />
      ))}
      <IconButton small icon={Plus} label={t('newSequence')} onClick={() => set({ newSequenceOpen: true })} />
    </div>
  );
}

/**
 * `index` is the tab's place in `openTabs`, and `closable` is false for the last remaining tab,
 * which gets no close button.
 */
type TabProps = { id: string; index: number; closable: boolean };

/**
 * Only the open tab can be reached with the Tab key; the others have a `tabIndex` of -1 and are
 * reached with the arrows through `goToTab`.
 */
function Tab({ id, index, closable }: TabProps) {
  const t = useT();
  const box = useRef<HTMLDivElement>(null);
  const info = useSequence(id);
  const renaming = useStore((state) => (state.renaming?.id === id ? state.renaming.where : null));
  // A sequence may be opened from elsewhere, such as its card, while its tab is scrolled out of
  // sight. `nearest` scrolls no further than needed, and not at all when the tab is already
  // visible.
  useEffect(() => {
    if (info?.open) box.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [info?.open]);
  // Stands after the hooks, which must run in each render even when the sequence is gone.
  if (!info) return null;

  const onDrop = (event: DragEvent) => {
    // Something other than a tab carries no data of this type, and a tab dropped on itself stays
    // where it is. Otherwise the dragged tab is moved to this tab's index.
    const dragged = event.dataTransfer.getData(TAB_MIME);
    if (dragged && dragged !== id) moveSequenceTab(dragged, index);
  };
  return (
    <div
      ref={box}
      className={css.tab}
      role="tab"
      tabIndex={info.open ? 0 : -1}
      aria-selected={info.open}
      data-tip={formatLine(info)}
      draggable={!renaming}
      onClick={() => openSequence(id)}
      onDoubleClick={() => set({ renaming: { id, where: 'tab' } })}
      onKeyDown={onEnterOrSpace(() => openSequence(id))}
      onContextMenu={(event) => {
        event.preventDefault();
        openMenu(event.clientX, event.clientY, sequenceMenu(id, 'tab', t));
      }}
      onDragStart={(event) => {
        // During a drag over a tab the browser reveals only the types, not the data. `onDragOver`
        // therefore looks for this type, and its `preventDefault` is what permits the drop.
        event.dataTransfer.setData(TAB_MIME, id);
        event.dataTransfer.effectAllowed = 'move';
      }}
      onDragOver={(event) => event.dataTransfer.types.includes(TAB_MIME) && event.preventDefault()}
      onDrop={onDrop}
    >
      {renaming === 'tab' ? <RenameBox info={info} /> : <bdi>{info.name}</bdi>}
      {closable && (
        <IconButton
          small
          icon={X}
          label={t('seqClose')}
          // By keyboard, a tab is closed from its context menu.
          tabIndex={-1}
          data-next
          onClick={(event) => {
            // Otherwise the click would go on to the tab and open the sequence whose tab is being
            // closed.
            event.stopPropagation();
            closeSequenceTab(id);
          }}
        />
      )}
    </div>
  );
}
