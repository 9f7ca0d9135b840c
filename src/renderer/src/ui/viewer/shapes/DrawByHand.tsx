/** Drawing on the picture with the mouse, a finger or a pen that feels how hard it is pressed. */

import { type PointerEvent, useEffect } from 'react';
import { useDir, useT } from '#window/i18n/index.ts';
import { beginStroke, extendStroke, setDrawMode } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { usePress } from '../../parts/input/gestures.ts';
import { type OverlayProps, usePictureArea } from '../clipOnScreen.ts';
import { shareOfArea } from '../geometry.ts';
import { Cover, keepFromStage } from './Cover.tsx';
import css from './Shapes.module.css';

function finish(): void {
  setDrawMode(null);
}

/** The pressure of a pen; 0.5 for devices that can't measure any. */
function pressureOf({ pointerType, pressure }: { pointerType: string; pressure: number }): number {
  // The lower bound keeps a pen that reports 0 at 0.05. The pressure that a mouse or a finger
  // reports is ignored.
  return pointerType === 'pen' ? Math.max(0.05, pressure) : 0.5;
}

export function DrawByHand({ frame, pointAt }: OverlayProps) {
  const t = useT();
  const dir = useDir();
  const press = usePress();
  const viewed = usePictureArea(frame);
  // The empty list makes this run once: the listener stays for as long as the overlay is there,
  // and the clean-up also ends the draw mode.
  useEffect(() => {
    const onKey = ({ key, target }: KeyboardEvent) => {
      // Enter counts only while nothing has the focus; on a focused button or in a field the
      // target is that element, and the key is left to it.
      if (key === 'Enter' && target === document.body) finish();
    };
    addEventListener('keydown', onKey);
    return () => {
      removeEventListener('keydown', onKey);
      // Picking another clip ends it too.
      finish();
    };
  }, []);

  const draw = (event: PointerEvent) => {
    // The cover is given `draw` as soon as there is a picture area, even one without a clip, so
    // the clip is checked here.
    if (!viewed?.clip) return;
    const { clip, area } = viewed;
    /** The place in shares of the drawing. */
    const shareAt = (sample: Pick<PointerEvent, 'clientX' | 'clientY'>): [x: number, y: number] => {
      const { x, y } = shareOfArea(area, pointAt(sample));
      return [x, y];
    };
    press(event, {
      onStart: () => beginStroke(clip.id, ...shareAt(event), pressureOf(event)),
      onMove: (moved) => {
        // Browsers can merge several pointer moves into one event. Drawing the merged ones too
        // keeps fast curves round; the list can be empty, and then the event itself is used.
        const samples = moved.getCoalescedEvents();
        for (const sample of samples.length > 0 ? samples : [moved]) {
          // Each sample is timed by its own stamp, from the press on: pressed at 1000 ms, a sample
          // at 1250 ms gets 0.25.
          const seconds = (sample.timeStamp - event.timeStamp) / 1000;
          extendStroke(clip.id, ...shareAt(sample), seconds, pressureOf(sample));
        }
      },
    });
  };
  return (
    <>
      <Cover onPress={viewed ? draw : undefined} />
      <div className={css.hint} dir={dir} onPointerDown={keepFromStage} onDoubleClick={keepFromStage}>
        {t('drawHint')}
        <Button look="primary" onClick={finish}>
          {t('drawDone')}
        </Button>
      </div>
    </>
  );
}
