/** The pane beside the viewer: the settings of the one picked clip, or else of the project, or the whole video's colours. */

import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import type { Clip, Project } from '#shared/project.ts';
import { type TextKey, useDir, useT } from '#window/i18n/index.ts';
import { type EditorState, get, pickedClip, useStore, wholeVideoClip } from '#window/state/store.ts';
import { PaneMax } from '../frame/PaneMax.tsx';
import { Chips } from '../parts/controls/Chips.tsx';
import { lazyPart } from '../parts/panels/lazyPart.tsx';
import css from './Inspector.module.css';
import { ProjectPanel } from './ProjectPanel.tsx';

const ClipPanel = lazyPart((parts) => parts.ClipPanel);
const AdjustPanel = lazyPart((parts) => parts.AdjustPanel);
const ColorPanel = lazyPart((parts) => parts.ColorPanel);

function shownClip(state: EditorState): Clip | undefined {
  return state.colorScope === 'video' ? wholeVideoClip(state.project) : pickedClip(state);
}

function titleOf(clip: Clip | undefined, isWhole: boolean): TextKey {
  if (isWhole) return 'scopeVideoTitle';
  if (!clip) return 'project';
  return clip.kind === 'adjust' ? 'adjustment' : 'clip';
}

export function Inspector() {
  const t = useT();
  const dir = useDir();
  const clip = useStore(shownClip);
  const isWhole = useStore((state) => state.colorScope === 'video');
  const [side, setSide] = useSide();
  const hasSides = clip?.kind === 'video' || clip?.kind === 'image';
  return (
    <section className={css.pane} dir={dir}>
      <header className={css.bar}>
        {hasSides ? (
          <Chips
            joined
            label={t('clip')}
            chips={[
              { value: 'video', label: t('videoTab') },
              { value: 'color', label: t('colorTab') },
            ]}
            value={side}
            onChange={setSide}
          />
        ) : (
          <h2>{t(titleOf(clip, isWhole))}</h2>
        )}
        <PaneMax pane="inspector" />
      </header>
      <div ref={useScrollReset(clip?.id)} className={css.scroll}>
        <Panel clip={clip} isColor={isWhole || (hasSides && side === 'color')} />
      </div>
    </section>
  );
}

function Panel({ clip, isColor }: { clip: Clip | undefined; isColor: boolean }) {
  if (!clip) return <ProjectPanel />;
  if (isColor) return <ColorPanel clip={clip} />;
  return clip.kind === 'adjust' ? <AdjustPanel clip={clip} /> : <ClipPanel key={clip.id} clip={clip} />;
}

/**
 * Scrolls to the top for a clip that was just added, since its words are there. For other clips the scroll position
 * stays.
 */
function useScrollReset(clipId: string | undefined): RefObject<HTMLDivElement | null> {
  const scroll = useRef<HTMLDivElement>(null);
  const clipsBefore = useRef<Project['clips']>({});
  useLayoutEffect(() => {
    if (clipId !== undefined && !(clipId in clipsBefore.current)) scroll.current?.scrollTo(0, 0);
    clipsBefore.current = get().project.clips;
  }, [clipId]);
  return scroll;
}

type Side = 'video' | 'color';

/** Whether a picture's settings or its colours are shown. Tools that work on colours bring those to the front. */
function useSide(): [Side, (side: Side) => void] {
  const [side, setSide] = useState<Side>('video');
  const focus = useStore((state) => state.colorFocus);
  useLayoutEffect(() => {
    if (focus > 0) setSide('color');
  }, [focus]);
  return [side, setSide];
}
