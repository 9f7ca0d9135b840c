/** The pane beside the viewer: the settings of the one picked clip, or else of the project. */

import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { type EditorState, useStore } from '#window/state/store.ts';
import { PaneMax } from '../frame/PaneMax.tsx';
import { AdjustPanel } from './AdjustPanel.tsx';
import { ClipPanel } from './ClipPanel.tsx';
import css from './Inspector.module.css';
import { ProjectPanel } from './ProjectPanel.tsx';

function pickedClip({ selection, project }: EditorState): Clip | undefined {
  return selection.length === 1 ? project.clips[selection[0]!] : undefined;
}

export function Inspector() {
  const t = useT();
  const lang = useStore((state) => state.lang);
  const clip = useStore(pickedClip);
  const title = clip?.kind === 'adjust' ? 'adjustment' : clip ? 'clip' : 'project';
  return (
    <section className={css.pane} dir={lang === 'ar' ? 'rtl' : 'ltr'}>
      <header className={css.bar}>
        <h2>{t(title)}</h2>
        <PaneMax pane="inspector" />
      </header>
      <div className={css.scroll}>
        {!clip && <ProjectPanel />}
        {clip && (clip.kind === 'adjust' ? <AdjustPanel clip={clip} /> : <ClipPanel key={clip.id} clip={clip} />)}
      </div>
    </section>
  );
}
