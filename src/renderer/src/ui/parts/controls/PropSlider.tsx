/**
 * A value of a clip at the playhead, on a slider or as a number alone. Where the value has keyframes, a change sets one
 * there.
 */

import type { ComponentProps, ReactNode } from 'react';
import type { KeyPath } from '#shared/motion/keyPaths.ts';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { seenTime, useStore } from '#window/state/store.ts';
import { useAfterTyping } from '../input/afterTyping.tsx';
import { Row } from '../panels/Section.tsx';
import { KeyButton } from './KeyButton.tsx';
import { type KeyRow, keyRowOf, setShownValue, shownValue } from './keyedValues.ts';
import { roundTo, stepDecimals } from './numbers.ts';
import { Scrub, Slider } from './Scrub.tsx';

function useShownValue(row: KeyRow, clip: Clip): number {
  return useStore(({ project, playhead }) => shownValue(row, project, clip, seenTime(clip, playhead)));
}

type PropProps = { clip: Clip; prop: KeyPath };

/** What isn't given here comes from the property's own row. */
type PropSliderProps = PropProps &
  Partial<Pick<ComponentProps<typeof Slider>, 'lead' | 'min' | 'max' | 'unit'>> & {
    label?: TextKey;
    /** Replaces the keyframe button. */
    end?: ReactNode;
  };

export function PropSlider({ clip, prop, label, end, ...given }: PropSliderProps) {
  const t = useT();
  const row = keyRowOf(prop);
  const range = { min: 0, max: 100, step: 1, unit: row.unit, ...row.slider, ...given };
  return (
    <Row end={end === undefined ? <KeyButton clip={clip} prop={prop} /> : end}>
      <Slider
        label={t(label ?? row.label)}
        {...range}
        value={roundTo(useShownValue(row, clip), stepDecimals(range.step))}
        onChange={(value) => setShownValue(row, clip, value)}
      />
    </Row>
  );
}

export function PropNumber({ clip: now, prop }: PropProps) {
  // The anchor is counted from the edge of what the clip shows, which has to be measured.
  const clip = useAfterTyping(now.text?.content, now);
  const t = useT();
  const row = keyRowOf(prop);
  const { step, digits, unit, min, max } = row;
  return (
    <Scrub
      label={t(row.label)}
      value={useShownValue(row, clip)}
      onChange={(value) => setShownValue(row, clip, value)}
      {...{ step, digits, unit, min, max }}
    />
  );
}
