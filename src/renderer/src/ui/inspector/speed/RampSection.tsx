/** A speed that changes along the clip: a ready shape, three sliders, or a line drawn by hand. */

import { draggablePoints, RAMP_PRESETS, type RampPoint, speedAt } from '#shared/motion/ramp.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { setRamp } from '#window/state/store.ts';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { curvePath } from '../../parts/pictures/curvePath.ts';
import { CurveChips } from '../CurveChips.tsx';
import { RampGraph, speedHeight } from './RampGraph.tsx';

const NONE = 'none';
const PATHS = RAMP_PRESETS.map(({ id, points }) => ({ id, path: speedPath(points) }));

function speedPath(points: RampPoint[]): string {
  return curvePath((x) => speedHeight(speedAt(points, x)));
}

function sameShape(a: readonly RampPoint[], b: readonly RampPoint[]): boolean {
  return a.length === b.length && a.every(({ x, v }, i) => x === b[i]!.x && v === b[i]!.v);
}

const PLACES = [
  { x: 0, label: 'rampStart' },
  { x: 0.5, label: 'rampMiddle' },
  { x: 1, label: 'rampEnd' },
] as const;

export function RampSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, ramp = [] } = clip;
  const shape = RAMP_PRESETS.find(({ points }) => sameShape(points, ramp));
  const speeds = PLACES.map(({ x }) => ({ x, v: speedAt(ramp, x) }));
  return (
    <Section title={t('speedRamp')}>
      <CurveChips
        label={t('speedRamp')}
        curves={[
          { value: NONE, name: t('animNone'), path: speedPath([]) },
          ...PATHS.map((row) => ({ value: row.id, name: t(`ramp_${row.id}`), path: row.path })),
        ]}
        value={ramp.length ? (shape?.id ?? null) : NONE}
        onChange={(value) => setRamp(id, RAMP_PRESETS.find((row) => row.id === value)?.points ?? null)}
      />
      {ramp.length > 0 && <RampGraph clip={clip} points={draggablePoints(ramp)} />}
      {PLACES.map(({ label }, i) => (
        <Row key={label}>
          <Slider
            label={t(label)}
            min={0.1}
            max={5}
            step={0.05}
            value={speeds[i]!.v}
            display={(v) => `${v.toFixed(2)}x`}
            onChange={(v) => setRamp(id, speeds.with(i, { ...speeds[i]!, v }))}
          />
        </Row>
      ))}
      {ramp.length > 0 && <Note>{t('rampNote')}</Note>}
    </Section>
  );
}
