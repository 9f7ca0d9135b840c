/** What adds words to the film. */

import { Droplet, type LucideIcon, Type } from 'lucide-react';
import { type TextKey, texts, useT } from '#window/i18n/index.ts';
import { addGlassClip, addTextClip, get } from '#window/state/store.ts';
import css from './TextTab.module.css';

type QuickTool = { icon: LucideIcon; title: TextKey; line: TextKey; run: () => void };

const QUICK_TOOLS: readonly QuickTool[] = [
  {
    icon: Type,
    title: 'textAdd',
    line: 'textAddLine',
    run: () => addTextClip(texts(get().lang)('typeHere')),
  },
  { icon: Droplet, title: 'glass', line: 'cardLine_glass', run: () => addGlassClip() },
];

export function TextTab() {
  const t = useT();
  return (
    <div className={css.tab}>
      <h3>{t('quickTools')}</h3>
      {QUICK_TOOLS.map(({ icon: Icon, title, line, run }) => (
        <button key={title} type="button" className={css.tool} onClick={run}>
          <Icon size={18} strokeWidth={1.75} />
          <b>{t(title)}</b>
          <span>{t(line)}</span>
        </button>
      ))}
    </div>
  );
}
