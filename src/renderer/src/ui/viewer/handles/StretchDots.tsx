/** Dots on the words of a stretched text: a press on one chooses where its word grows. */

import { seenAt } from '#shared/motion/clipTime.ts';
import { preview } from '#window/engine/preview.ts';
import { useT } from '#window/i18n/index.ts';
import { pickStretch, useStore } from '#window/state/store.ts';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { type OverlayProps, useClipOnScreen } from '../clipOnScreen.ts';
import { toolInUse } from '../tools.ts';
import css from './StretchDots.module.css';

/**
 * Hidden while a tool is in use or a text is edited, and when the preview finds no spots for the
 * clip at this moment.
 */
export function StretchDots({ frame }: OverlayProps) {
  const t = useT();
  const viewed = useClipOnScreen(frame);
  const isBusy = useStore((state) => !!toolInUse(state) || state.textEdit !== null);
  if (!viewed || isBusy) return null;
  const { project, clip, box } = viewed;
  const found = preview.stretchSpots(project, seenAt(clip, viewed.t));
  if (!found) return null;
  // Mirrors the layer of dots along with a flipped clip, so that each dot stays on its word.
  const mirror = clip.transform.flipH ? ' scaleX(-1)' : '';
  const transform = `translate(${box.x - box.w / 2}px, ${box.y - box.h / 2}px) rotate(${box.rotation}deg)${mirror}`;
  // Spots are measured in the size that comes with them, not in screen pixels: x 150 of a width of
  // 600 is 25% of the box. Stopping the pointer press from bubbling does not stop the click, which
  // is what makes the choice.
  return (
    <div className={css.dots} style={{ width: box.w, height: box.h, transform }}>
      {found.spots.map(({ word, at, x, y, chosen }) => (
        <button
          key={`${word} ${at}`}
          type="button"
          {...tip(t('stDotHint'))}
          aria-pressed={chosen}
          style={{ left: `${(100 * x) / found.width}%`, top: `${(100 * y) / found.height}%` }}
          onPointerDown={(event) => event.stopPropagation()}
          onClick={() => pickStretch(clip.id, word, at)}
        />
      ))}
    </div>
  );
}
