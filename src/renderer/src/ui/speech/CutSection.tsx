/** The ways to cut a clip by what is heard in it. */

import { AudioLines, Scissors } from 'lucide-react';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { openCleanCut, set } from '#window/state/store.ts';
import { Button } from '../parts/controls/Button.tsx';
import { Section } from '../parts/panels/Section.tsx';
import css from './CutSettings.module.css';

export function CutSection({ clip }: { clip: Clip }) {
  const t = useT();
  return (
    <Section>
      <div className={css.ways}>
        <Button icon={Scissors} hint={t('cleanCutTip')} onClick={() => openCleanCut(clip.id)}>
          {t('cleanCut')}
        </Button>
        <Button icon={AudioLines} hint={t('mhAutoCut')} onClick={() => set({ autoCut: clip.id })}>
          {t('autoCut')}
        </Button>
      </div>
    </Section>
  );
}
