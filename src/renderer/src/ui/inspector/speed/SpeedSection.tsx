/** A constant speed for the whole clip. */

import { MIN_SPEED } from '#shared/motion/ramp.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { setSpeed } from '#window/state/store.ts';
import { Chips } from '../../parts/controls/Chips.tsx';
import { NumberBox } from '../../parts/controls/Scrub.tsx';
import { useTyping } from '../../parts/input/gestures.ts';
import { Section } from '../../parts/panels/Section.tsx';
import css from './SpeedSection.module.css';

const SPEEDS = [0.25, 0.5, 1, 1.5, 2, 4];

export function SpeedSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { change, stop } = useTyping();
  const { id, speed, ramp } = clip;
  const chosen = ramp?.length ? undefined : SPEEDS.find((one) => Math.abs(one - speed) < 0.001);
  return (
    <Section>
      <div className={css.speeds}>
        <Chips
          joined
          label={t('speed')}
          chips={SPEEDS.map((value) => ({ value, label: `${value}x` }))}
          value={chosen ?? null}
          onChange={(value) => setSpeed(id, value)}
        />
        <div onBlur={stop}>
          <NumberBox
            label={t('speed')}
            value={speed}
            step={0.05}
            onChange={(value) => {
              if (value >= MIN_SPEED) change(() => setSpeed(id, value));
            }}
          />
        </div>
      </div>
    </Section>
  );
}
