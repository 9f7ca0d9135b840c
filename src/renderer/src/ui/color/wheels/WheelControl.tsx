/** One colour wheel: a puck that is dragged on its disc, and a slider for the brightness. */

import { RotateCcw } from 'lucide-react';
import type { KeyboardEvent, PointerEvent } from 'react';
import { centredWheel, type Wheel, type WheelKey } from '#shared/color/grade.ts';
import { useT } from '#window/i18n/index.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { usePress, useTyping } from '../../parts/input/gestures.ts';
import { useEdit } from '../edit.ts';
import slider from '../GradeSlider.module.css';
import { wheelArtwork } from './artwork.ts';
import { dragPuck, keepOnDisc, type Puck, WHEEL } from './puck.ts';
import css from './Wheels.module.css';

/** How far from the disc's middle a puck can stand, in per cent of the disc. */
const REACH = 43;

/**
 * Steps of a hundredth of the radius. A puck's y grows upwards, unlike the screen's, so ArrowUp
 * adds to it. Keys that aren't listed give undefined.
 */
const ARROWS: Partial<Record<string, Puck>> = {
  ArrowLeft: { x: -0.01, y: 0 },
  ArrowRight: { x: 0.01, y: 0 },
  ArrowUp: { x: 0, y: 0.01 },
  ArrowDown: { x: 0, y: -0.01 },
};

/**
 * `wheel` is the position last rendered. Dragging, arrow keys and the brightness slider all write
 * through `change`, which merges, so moving the puck leaves `m` alone and the slider leaves x and
 * y.
 */
export function WheelControl({ name, wheel }: { name: WheelKey; wheel: Wheel }) {
  const t = useT();
  const press = usePress();
  const typing = useTyping();
  const { edit } = useEdit();
  const change = (part: Partial<Wheel>) => edit(({ wheels }) => Object.assign(wheels[name], part), false);
  // Replaces the wheel as a whole, so the brightness is reset together with the puck.
  const reset = () =>
    edit(({ wheels }) => {
      wheels[name] = centredWheel();
    });

  const drag = (event: PointerEvent) => {
    if (event.button !== 0) return;
    event.preventDefault();
    // The drag keeps its own position, because `wheel` in this closure stays what it was when the
    // button went down.
    let puck: Puck = wheel;
    let last = { dx: 0, dy: 0 };
    press(event, {
      onMove: ({ shiftKey }, dx, dy) => {
        // `dx` and `dy` count from the start of the press, while `dragPuck` wants the step since
        // the last move: 10 and then 14 gives a step of 4. Going step by step lets Shift change
        // the pace in the middle of a drag without a jump. As the held-back position is carried
        // on, a puck at the rim also turns back as soon as the pointer does.
        puck = dragPuck(puck, dx - last.dx, dy - last.dy, shiftKey);
        last = { dx, dy };
        change(puck);
      },
    });
  };
  const step = (event: KeyboardEvent) => {
    const arrow = ARROWS[event.key];
    // Leaves other keys, such as Tab, to the browser.
    if (!arrow) return;
    event.preventDefault();
    // At the rim an arrow outwards changes nothing: x = 1.01 with y = 0 is brought back to 1.
    typing.change(() => change(keepOnDisc({ x: wheel.x + arrow.x, y: wheel.y + arrow.y })));
  };

  const label = t(name);
  // Both parts in per cent for screen readers, such as "30, -20"; `aria-valuenow` can carry only
  // the distance from the middle.
  const shown = [wheel.x, wheel.y].map((part) => Math.round(part * 100)).join(', ');
  return (
    <div className={css.wheel}>
      <div className={css.head}>
        <span>{label}</span>
        <IconButton small icon={RotateCcw} label={`${t('reset')}: ${label}`} onClick={reset} />
      </div>
      <div
        className={css.disc}
        style={{ width: WHEEL, height: WHEEL, backgroundImage: wheelArtwork() }}
        role="slider"
        tabIndex={0}
        aria-label={label}
        aria-valuenow={Math.round(Math.hypot(wheel.x, wheel.y) * 100)}
        aria-valuetext={shown}
        onPointerDown={drag}
        onDoubleClick={reset}
        onKeyDown={step}
        onBlur={typing.stop}
      >
        <i style={{ left: `${50 + REACH * wheel.x}%`, top: `${50 - REACH * wheel.y}%` }} />
      </div>
      <div className={`${slider.slider} ${css.master}`} data-track="middle">
        <Slider
          label={`${label}: ${t('master')}`}
          min={-100}
          max={100}
          value={Math.round(wheel.m * 100)}
          onChange={(value) => change({ m: value / 100 })}
        />
      </div>
    </div>
  );
}
