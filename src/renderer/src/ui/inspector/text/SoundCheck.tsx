/** Turns the sounds of a text's or graphic's movement on. */

import { useState } from 'react';
import type { Clip } from '#shared/project.ts';
import { setTextSound } from '#window/state/store.ts';
import { Check } from '../../parts/controls/Check.tsx';

type SoundCheckProps = { clip: Clip; label: string; hint?: string };

export function SoundCheck({ clip: { id, textSound }, ...texts }: SoundCheckProps) {
  // It shows as on at once, although making the sounds can take seconds.
  const [coming, setComing] = useState<string | null>(null);
  const put = async (on: boolean) => {
    setComing(on ? id : null);
    await setTextSound(id, on);
    setComing((now) => (now === id ? null : now));
  };
  return <Check {...texts} checked={coming === id || !!textSound?.on} onChange={put} />;
}
