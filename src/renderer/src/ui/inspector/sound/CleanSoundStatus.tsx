/**
 * The state of a clip's cleaned sound, with a switch to its own. It stands beside the tool that needs the cleaned one.
 */

import { useSyncExternalStore } from 'react';
import type { Clip } from '#shared/project.ts';
import { type CleanSettings, isImproved } from '#shared/sound/clean.ts';
import { cleanProgress, cleanState, onCleanProgress, onCleanReady } from '#window/engine/loaded/cleanedSound.ts';
import { useT } from '#window/i18n/index.ts';
import { setHearOriginal, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Progress } from '../../parts/panels/JobStatus.tsx';
import { StatusNote } from '../../parts/panels/StatusNote.tsx';
import css from './Sound.module.css';

export function CleanSoundStatus({ clip, clean }: { clip: Clip; clean: CleanSettings }) {
  const t = useT();
  const asset = useStore(({ project }) => project.assets[clip.assetId ?? '']);
  const hearsOriginal = useStore((state) => state.hearOriginal);
  const state = useSyncExternalStore(onCleanReady, () => asset && cleanState(asset, clean, clip.id));
  const progress = useSyncExternalStore(onCleanProgress, () => asset && cleanProgress(asset, clean));
  if (!state) return null;
  return (
    <div className={css.cleaning}>
      {state === 'working' ? (
        <Progress label={t(isImproved(clean) ? 'enhanceWorking' : 'cleanWorking')} progress={progress ?? 0} />
      ) : (
        <StatusNote>{t(state === 'ready' ? 'cleanReady' : 'cleanFailed')}</StatusNote>
      )}
      <Button aria-pressed={hearsOriginal} onClick={() => setHearOriginal(!hearsOriginal)}>
        {t('hearOriginal')}
      </Button>
    </div>
  );
}
