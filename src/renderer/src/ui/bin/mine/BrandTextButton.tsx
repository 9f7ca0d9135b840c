/** Gives a text the look of the brand in use. */

import { Palette } from 'lucide-react';
import { useT } from '#window/i18n/index.ts';
import { activeBrand, applyBrandToText, useBrand } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';

export function BrandTextButton({ clipId }: { clipId: string }) {
  const t = useT();
  const kit = useBrand(activeBrand);
  if (!kit) return null;
  return (
    <Button icon={Palette} hint={t('brandDressHint')} onClick={() => applyBrandToText(clipId)}>
      <span>
        {t('brandDress')} (<bdi>{kit.name}</bdi>)
      </span>
    </Button>
  );
}
