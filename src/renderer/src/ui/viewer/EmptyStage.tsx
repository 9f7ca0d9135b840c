/** What the stage says while the sequence has no clips: the next step. */

import { Film, Plus } from 'lucide-react';
import { seqDuration } from '#shared/timeline/sequences.ts';
import { useDir, useT } from '#window/i18n/index.ts';
import { importWithDialog, useStore } from '#window/state/store.ts';
import { shortcutFor } from '../commands.ts';
import { Button } from '../parts/controls/Button.tsx';
import css from './Viewer.module.css';

export function EmptyStage() {
  const empty = useStore((state) => seqDuration(state.project.clips) === 0);
  return empty && <NextStep />;
}

function NextStep() {
  const t = useT();
  const dir = useDir();
  const hasMedia = useStore((state) => Object.keys(state.project.assets).length > 0);
  return (
    <div className={css.empty} dir={dir}>
      <Film size={18} strokeWidth={1.75} />
      <p>{t(hasMedia ? 'viewerHasMedia' : 'viewerStart')}</p>
      {!hasMedia && (
        <Button icon={Plus} hint={t('import')} shortcut={shortcutFor('import')} onClick={importWithDialog}>
          {t('import')}
        </Button>
      )}
    </div>
  );
}
