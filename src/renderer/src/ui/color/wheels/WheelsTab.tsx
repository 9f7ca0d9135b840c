/** The colour wheels: a push of colour and of brightness for the dark, the middle, the bright, and for all of it. */

import type { WheelKey } from '#shared/color/grade.ts';
import type { TabProps } from '../edit.ts';
import { WheelControl } from './WheelControl.tsx';
import css from './Wheels.module.css';

const WHEELS: readonly WheelKey[] = ['lift', 'gamma', 'gain', 'offset'];

export function WheelsTab({ grade }: TabProps) {
  return (
    <div className={css.wheels}>
      {WHEELS.map((name) => (
        <WheelControl key={name} name={name} wheel={grade.wheels[name]} />
      ))}
    </div>
  );
}
