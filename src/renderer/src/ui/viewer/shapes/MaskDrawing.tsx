/** Drawing the outline of a mask by hand: it closes by itself when the pointer is let go. */

import { type PointerEvent, useState } from 'react';
import { useDir, useT } from '#window/i18n/index.ts';
import { addPathMask, setMaskDraw } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { usePress } from '../../parts/input/gestures.ts';
import { type OverlayProps, usePictureArea } from '../clipOnScreen.ts';
import { shareOfArea } from '../geometry.ts';
import { Cover, keepFromStage } from './Cover.tsx';
import css from './Shapes.module.css';

export function MaskDrawing({ frame, pointAt }: OverlayProps) {
  const t = useT();
  const dir = useDir();
  const press = usePress();
  const viewed = usePictureArea(frame);
  // The line on the screen, in the pixels that pointAt gives. The outline for the mask is kept
  // apart, in shares of the clip's area.
  const [sketch, setSketch] = useState('');
  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // each render.
  if (!viewed?.clip) return null;
  const { clip, area } = viewed;

  const draw = (event: PointerEvent) => {
    // A plain list that lives as long as one press: onEnd reads it whole, while the state seen in
    // that closure would still be the one from the press.
    const outline: [x: number, y: number][] = [];
    const addPoint = (sample: Pick<PointerEvent, 'clientX' | 'clientY'>) => {
      const point = pointAt(sample);
      const { x, y } = shareOfArea(area, point);
      outline.push([x, y]);
      // Several points can be added before the next render, so each must build on the line before
      // it. Joining to `sketch` itself would keep only the last of them.
      setSketch((line) => `${line} ${point.x},${point.y}`);
    };
    press(event, {
      gesture: false,
      onStart: () => addPoint(event),
      onMove: (moved) => {
        // The moves that the browser merged into this event are added one by one, so that a fast
        // outline gets no needless straight pieces.
        const samples = moved.getCoalescedEvents();
        for (const sample of samples.length ? samples : [moved]) addPoint(sample);
      },
      onEnd: (cancelled) => {
        setSketch('');
        // A cancelled drag drops its outline; only the sketch is cleared then.
        if (!cancelled) addPathMask(clip.id, outline);
      },
      putBack: () => setMaskDraw(null),
    });
  };
  return (
    <>
      <Cover onPress={draw} />
      {sketch ? (
        <svg className={css.sketch} aria-hidden="true">
          <polyline points={sketch} />
        </svg>
      ) : (
        <div className={css.hint} dir={dir} onPointerDown={keepFromStage} onDoubleClick={keepFromStage}>
          {t('maskDrawHint')}
          <Button onClick={() => setMaskDraw(null)}>{t('cancel')}</Button>
        </div>
      )}
    </>
  );
}
