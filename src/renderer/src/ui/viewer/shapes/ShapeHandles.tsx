/** The outline of a shape on the picture, with handles that move, size and turn it. */

import { RotateCw } from 'lucide-react';
import type { PointerEvent } from 'react';
import type { Mask } from '#shared/layers/mask.ts';
import { get } from '#window/state/store.ts';
import { usePress } from '../../parts/input/gestures.ts';
import type { OverlayProps } from '../clipOnScreen.ts';
import { cursorTowards, type PictureArea, toArea } from '../geometry.ts';
import { dragShape, type Limits, type ShapeBox, type ShapeGrip } from './dragShape.ts';
import css from './Shapes.module.css';
import { maskSvgPath } from './svgPath.ts';

/** How far the turn handle is from the shape: from the middle of an edge, or from the top of other shapes. */
const TURN_ON_EDGE = 79;
const TURN_ABOVE = 21;
/** A press becomes a drag after this many pixels. */
const SLACK = 2;
/** The corner of an ellipse's box is far from its outline: its handle comes closer by this share of the box. */
const NEARER = 0.12;

type ShapeHandlesProps = Pick<OverlayProps, 'pointAt'> & {
  area: PictureArea;
  /** As it is shown. */
  mask: Mask;
  stored: ShapeBox;
  limits: Limits;
  locked?: boolean;
  onChange: (change: Partial<ShapeBox>) => void;
};

export function ShapeHandles({ area, mask, stored, limits, locked, onChange, pointAt }: ShapeHandlesProps) {
  const press = usePress();
  const { kind, x, y, rotation, invert } = mask;
  const isEdge = kind === 'linear';
  const w = Math.abs(mask.w) * area.w;
  const h = Math.abs(mask.h) * area.h;

  const grab = (grip: ShapeGrip) => (event: PointerEvent) => {
    event.stopPropagation();
    if (event.button !== 0 || get().playing) return;
    const pressed = { grip, stored, shown: mask, isEdge, picture: area, from: toArea(area, pointAt(event)) };
    press(event, {
      slack: SLACK,
      onMove: (moved) => {
        // A keyed shape would get a keyframe at each moment.
        if (!get().playing) onChange(dragShape(pressed, limits, toArea(area, pointAt(moved)), moved.shiftKey));
      },
    });
  };
  /** A handle at a place from the shape's middle. */
  const handle = (grip: ShapeGrip, left: number, top: number) => {
    const towards = rotation + (Math.atan2(top, left) * 180) / Math.PI;
    const cursor = cursorTowards(area.rotation + (area.flip ? -towards : towards));
    return (
      <i
        key={grip}
        className={css.grip}
        data-grip={grip}
        style={{ left, top, ...(grip.length <= 2 && { cursor }) }}
        onPointerDown={grab(grip)}
      >
        {grip === 'turn' && <RotateCw size={12} />}
      </i>
    );
  };
  const corner = kind === 'ellipse' ? 0.5 - NEARER : 0.5;
  const sizes = [
    kind !== 'mirror' && handle('w', w / 2, 0),
    handle('h', 0, h / 2),
    kind !== 'mirror' && handle('wh', corner * w, corner * h),
    handle('turn', 0, -h / 2 - TURN_ABOVE),
  ];
  const handles = isEdge ? [handle('move', 0, 0), handle('turn', TURN_ON_EDGE, 0)] : sizes;
  const isBoxed = kind === 'heart' || kind === 'star' || kind === 'path';
  const flip = area.flip ? ' scaleX(-1)' : '';
  return (
    <div className={css.layer}>
      <div
        className={css.area}
        style={{
          width: area.w,
          height: area.h,
          transform: `translate(${area.x - area.w / 2}px, ${area.y - area.h / 2}px) rotate(${area.rotation}deg)${flip}`,
        }}
      >
        <div
          className={css.shape}
          style={{ left: (0.5 + x) * area.w, top: (0.5 + y) * area.h, rotate: `${rotation}deg` }}
        >
          <svg
            aria-hidden="true"
            data-dashed={invert || isEdge}
            data-fixed={locked || isEdge}
            onPointerDown={grab('move')}
          >
            {isBoxed && <rect x={-w / 2} y={-h / 2} width={w} height={h} />}
            <path d={maskSvgPath(mask, w, h, 3 * Math.max(area.w, area.h))} />
            {isEdge && <path className={css.side} d="M-8 -26h16l-8 -8Z" />}
          </svg>
          {!locked && handles}
        </div>
      </div>
    </div>
  );
}
