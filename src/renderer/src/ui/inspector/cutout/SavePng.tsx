/** Saves a picture without its background as a file of its own. */

import { ImageDown } from 'lucide-react';
import { useState } from 'react';
import type { Clip } from '#shared/project.ts';
import { matteId } from '#shared/tracking/mattes.ts';
import { cutoutPng } from '#window/engine/cutoutPng.ts';
import { useT } from '#window/i18n/index.ts';
import { api, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { Note } from '../../parts/panels/Section.tsx';

/**
 * `null` means that nothing has happened yet or that no file was chosen. Since `typeof null` is
 * 'object' too, the check for a saved path has to rule out `null` first.
 */
type Outcome = { saved: string } | 'working' | 'failed' | null;

export function SavePng({ clip }: { clip: Clip }) {
  const t = useT();
  const asset = useStore(({ project }) => project.assets[clip.assetId ?? '']);
  const [outcome, setOutcome] = useState<Outcome>(null);
  // The matte is looked up by the id made from the clip's present cutout. Another matte of the
  // same picture therefore doesn't make the button ready, and neither does an empty one.
  const matte = clip.cutout && asset?.mattes?.[matteId(clip.cutout)];
  const isReady = !!matte && !matte.empty;

  const save = async () => {
    // The button is marked as busy while it works but isn't disabled, so a second click gets this
    // far and is turned away here.
    if (!asset || outcome === 'working') return;
    setOutcome('working');
    try {
      const png = await cutoutPng(clip, asset);
      // The last extension is cut off the name: 'beach.old.jpg' is offered as 'beach.old -
      // cut.png'. A name without a dot is kept whole.
      const path = await api.savePng(`${asset.name.replace(/\.[^.]*$/, '')} - cut.png`, png);
      // Without a path nothing was saved, which is no failure, so neither message appears.
      setOutcome(path === null ? null : { saved: path });
    } catch {
      // Reached when either making the picture or saving it fails.
      setOutcome('failed');
    }
  };
  return (
    <>
      <Button icon={ImageDown} disabled={!isReady} aria-busy={outcome === 'working'} onClick={save}>
        {t('savePng')}
      </Button>
      {outcome === 'failed' && <Alert>{t('pngFailed')}</Alert>}
      {outcome !== null && typeof outcome === 'object' && (
        <div role="status" data-tip={outcome.saved}>
          <Note>{t('savedPng')}</Note>
        </div>
      )}
    </>
  );
}
