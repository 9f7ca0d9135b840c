import { describe, expect, test } from 'vitest';
import { newClip } from '../project.ts';
import { BUILTIN_TEMPLATES } from './builtinTemplates.ts';
import { TEMPLATE_SHAPE } from './records.ts';
import { DEFAULT_TEXT, type TextStyle } from './style.ts';
import {
  PLAIN_TEXT,
  pickableTemplates,
  TEMPLATE_GROUPS,
  templateFont,
  templateFromClip,
  templateStyle,
  textTemplate,
} from './templates.ts';

const styled = (id: string, frameHeight = 1080, base = DEFAULT_TEXT) =>
  templateStyle(textTemplate(id)!, frameHeight, 'Cairo', 'Hi', base);

describe('a template’s sizes follow the frame', () => {
  test.each([
    ['basic-caption', 1080, 54, 0],
    ['basic-outline', 1080, 86, 2],
    ['bold-hollow', 1080, 173, 5],
    ['bold-hollow', 360, 58, 2],
    ['basic-caption', 100, 12, 0],
  ])('%s in %i pixels', (id, frameHeight, fontSize, strokeWidth) => {
    expect(styled(id, frameHeight)).toMatchObject({ fontFamily: 'Cairo', content: 'Hi', fontSize, strokeWidth });
  });
});

test('a look takes the place of the one before, and leaves what it says nothing of', () => {
  const marks = { words: [0], kind: 'marker', color: '#ff0000' } as const;
  const neon: TextStyle = { ...styled('neon-pink'), fill2: '#123456', box: 'pill', marks: { ...marks, words: [0] } };
  const plain = styled('basic-caption', 1080, neon);
  expect(plain).toMatchObject({ box: 'round', marks });
  for (const look of ['glow', 'fill2', 'drop', 'outline2']) expect(plain).not.toHaveProperty(look);
});

test('a text’s look comes out the same in a frame of another size', () => {
  const text: TextStyle = {
    ...{ ...DEFAULT_TEXT, content: 'Hello', fontFamily: 'Lalezar' },
    ...{ fontSize: 200, strokeWidth: 12, strokeColor: '#ff0000', bgColor: '#00ff00' },
  };
  const clip = { ...newClip({ kind: 'text', name: '', trackId: 'a', start: 0, duration: 2.3456 }), text };
  clip.transform.y = 480;
  const template = templateFromClip('Mine', clip, 1920);
  expect(template).toMatchObject({ name: { ar: 'Mine', en: 'Mine' }, y: 0.25, duration: 2.35, sample: 'Hello' });
  expect(template.id).toMatch(/^mine-[\da-z]+-[\da-z]{4}$/);
  expect(templateFont(template, (family) => family === 'system-ui')).toBe('system-ui');

  const half = { ...text, align: 'center', fontSize: 100, strokeWidth: 6 };
  expect(templateStyle(template, 960, 'Lalezar', 'Hello', DEFAULT_TEXT)).toMatchObject(half);
  // Before the outline’s share was kept, it had the same pixels everywhere.
  const { stroke: _, ...old } = template;
  expect(templateStyle(old, 960, 'Lalezar', 'Hello', DEFAULT_TEXT).strokeWidth).toBe(12);
});

test('templates are found by their ids: the plain one first, then the user’s own', () => {
  const [own, other] = ['neon-pink', 'basic-caption'].map((id) => ({ ...PLAIN_TEXT, id, name: { ar: '', en: 'Own' } }));
  const mine = [other!, own!];
  expect(textTemplate('basic-caption', mine)?.name.en).toBe('Plain text');
  expect(textTemplate('neon-pink', mine)).toBe(own);
  expect(textTemplate('neon-pink')?.name.en).toBe('Pink neon');
  expect(textTemplate('neon-brown')).toBeUndefined();
  expect(pickableTemplates(mine)).toEqual([PLAIN_TEXT, own]);
});

test('every built-in template can be read back from a file', () => {
  const lost = new Map();
  for (const template of BUILTIN_TEMPLATES) expect(TEMPLATE_SHAPE(template, lost)).toBe(template);
  expect(lost.size).toBe(0);
  expect([...new Set(BUILTIN_TEMPLATES.map(({ group }) => group))]).toEqual(TEMPLATE_GROUPS);
});
