/** The tools that work from what is said in the video. */

import { Captions, type LucideIcon, Scissors, TextCursor } from 'lucide-react';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { openAutoCaption, openCleanCut, openTranscript } from '#window/state/store.ts';
import { Button } from '../parts/controls/Button.tsx';
import css from './TopBar.module.css';

type Tool = { label: TextKey; icon: LucideIcon; hint: TextKey; run: () => void };

const TOOLS: readonly Tool[] = [
  { label: 'cleanCutShort', icon: Scissors, hint: 'cleanCutTip', run: () => openCleanCut() },
  { label: 'autoCapShort', icon: Captions, hint: 'autoCapTip', run: openAutoCaption },
  { label: 'txShort', icon: TextCursor, hint: 'txTip', run: openTranscript },
];

export function SpeechTools() {
  const t = useT();
  return (
    <fieldset className={css.tools}>
      <legend>{t('toolsTalk')}</legend>
      {TOOLS.map(({ label, icon, hint, run }) => (
        <Button key={label} look="quiet" icon={icon} hint={t(hint)} onClick={run}>
          {t(label)}
        </Button>
      ))}
    </fieldset>
  );
}
