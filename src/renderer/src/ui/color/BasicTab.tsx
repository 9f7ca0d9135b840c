/** The LUT of a node, and its fifteen plain sliders. */

import type { BasicKey } from '#shared/color/grade.ts';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { Section } from '../parts/panels/Section.tsx';
import { type TabProps, useEdit, useNodeValue } from './edit.ts';
import { GradeSlider } from './GradeSlider.tsx';
import { NodeKey } from './NodeKey.tsx';
import { NodeLut } from './NodeLut.tsx';

type Basic = { name: BasicKey; unipolar?: true; track?: 'temp' | 'tint' | 'sat' };

const GROUPS: readonly { title: TextKey; sliders: readonly Basic[] }[] = [
  {
    title: 'color',
    sliders: [
      { name: 'temp', track: 'temp' },
      { name: 'tint', track: 'tint' },
      { name: 'saturation', track: 'sat' },
      { name: 'vibrance', track: 'sat' },
    ],
  },
  {
    title: 'light',
    sliders: [
      { name: 'exposure' },
      { name: 'contrast' },
      { name: 'highlights' },
      { name: 'shadows' },
      { name: 'whites' },
      { name: 'blacks' },
      { name: 'brilliance' },
    ],
  },
  {
    title: 'effects',
    sliders: [
      { name: 'sharpen', unipolar: true },
      { name: 'fade', unipolar: true },
      { name: 'vignette' },
      { name: 'grain', unipolar: true },
    ],
  },
];

export function BasicTab({ clip, grade }: TabProps) {
  const t = useT();
  return (
    <>
      <NodeLut clip={clip} grade={grade} />
      {GROUPS.map(({ title, sliders }) => (
        <Section key={title} title={t(title)}>
          {sliders.map((slider) => (
            <BasicSlider key={slider.name} clip={clip} plain={grade[slider.name]} {...slider} />
          ))}
        </Section>
      ))}
    </>
  );
}

function BasicSlider({ clip, plain, name, ...look }: Basic & { clip: Clip; plain: number }) {
  const t = useT();
  const { edit } = useEdit();
  const path = `grade.${name}`;
  return (
    <GradeSlider
      label={t(name)}
      {...look}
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
