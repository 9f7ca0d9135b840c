/** The LUT of a node, and its fifteen plain sliders. */

import type { BasicKey } from '#shared/color/grade.ts';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { Section } from '../parts/panels/Section.tsx';
import { type TabProps, useEdit, useNodeValue } from './edit.ts';
import { GradeSlider } from './GradeSlider.tsx';
import { NodeKey } from './NodeKey.tsx';
import { NodeLut } from './NodeLut.tsx';

const GROUPS = ['color', 'light', 'effects'] as const satisfies TextKey[];

type Look = { group: (typeof GROUPS)[number]; unipolar?: true; track?: 'temp' | 'tint' | 'sat' };

/** In the order of the panel. */
const SLIDERS: Record<BasicKey, Look> = {
  temp: { group: 'color', track: 'temp' },
  tint: { group: 'color', track: 'tint' },
  saturation: { group: 'color', track: 'sat' },
  vibrance: { group: 'color', track: 'sat' },
  exposure: { group: 'light' },
  contrast: { group: 'light' },
  highlights: { group: 'light' },
  shadows: { group: 'light' },
  whites: { group: 'light' },
  blacks: { group: 'light' },
  brilliance: { group: 'light' },
  sharpen: { group: 'effects', unipolar: true },
  fade: { group: 'effects', unipolar: true },
  vignette: { group: 'effects' },
  grain: { group: 'effects', unipolar: true },
};

const NAMES = Object.keys(SLIDERS) as BasicKey[];

export function BasicTab({ clip, grade }: TabProps) {
  const t = useT();
  return (
    <>
      <NodeLut clip={clip} grade={grade} />
      {GROUPS.map((group) => (
        <Section key={group} title={t(group)}>
          {NAMES.filter((name) => SLIDERS[name].group === group).map((name) => (
            <BasicSlider key={name} clip={clip} name={name} plain={grade[name]} />
          ))}
        </Section>
      ))}
    </>
  );
}

function BasicSlider({ clip, plain, name }: { clip: Clip; plain: number; name: BasicKey }) {
  const t = useT();
  const { unipolar, track } = SLIDERS[name];
  const { edit } = useEdit();
  const path = `grade.${name}`;
  return (
    <GradeSlider
      label={t(name)}
      unipolar={unipolar}
      track={track}
      value={useNodeValue(clip, path, plain)}
      onChange={(value) =>
        edit((grade) => {
          grade[name] = value;
        }, false)
      }
      end={<NodeKey clip={clip} path={path} />}
    />
  );
}
