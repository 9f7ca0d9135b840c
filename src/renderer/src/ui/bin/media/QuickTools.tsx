/** What can be made of the project's pictures and videos at once. */

import { Columns2, GalleryHorizontalEnd, type LucideIcon } from 'lucide-react';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { addSplitClip, set, useStore } from '#window/state/store.ts';
import css from './QuickTools.module.css';

type Tool = { icon: LucideIcon; title: TextKey; line: TextKey; hint: TextKey; run: () => void };

const TOOLS: readonly Tool[] = [
  {
    icon: GalleryHorizontalEnd,
    title: 'carousel',
    line: 'carouselLine',
    hint: 'carouselOpenHint',
    run: () => set({ carouselPick: { clipId: null, picked: [] } }),
  },
  { icon: Columns2, title: 'splitTitle', line: 'splitLine', hint: 'splitOpenHint', run: () => addSplitClip() },
];

export function QuickTools() {
  const t = useT();
  const hasPictures = useStore(({ project }) =>
    Object.values(project.assets).some(({ kind, missing }) => kind !== 'audio' && !missing),
  );
  if (!hasPictures) return null;
  return (
    <section className={css.tools}>
      <h3>{t('quickTools')}</h3>
      <div>
        {TOOLS.map(({ icon: Icon, title, line, hint, run }) => (
          <button key={title} type="button" data-tip={t(hint)} onClick={run}>
            <Icon size={16} strokeWidth={1.75} />
            <b>{t(title)}</b>
            <small>{t(line)}</small>
          </button>
        ))}
      </div>
    </section>
  );
}
