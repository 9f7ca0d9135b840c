/** For tests: chains of colour nodes written as text. */

import { type ColorLayer, defaultGrade, type Grade, newColorLayer } from './grade.ts';

/** Layers written as "id", "id:group", "id<source" or both. */
export function chain(text: string, groups: string[] = []): Grade {
  const layers = text.split(' ').map((word) => {
    const [, id, group, node] = /^(\w+)(?::(\w+))?(?:<(\w+))?$/.exec(word)!;
    const layer: ColorLayer = { ...newColorLayer(id!, ''), ...(group && { group }) };
    if (node) layer.mask.from = { node };
    return layer;
  });
  return {
    ...defaultGrade(),
    layers,
    ...(groups.length > 0 && { groups: Object.fromEntries(groups.map((id) => [id, { kind: 'parallel' as const }])) }),
  };
}

/** The layers of a grade, written as `chain` reads them. */
export function chainText({ layers = [] }: Grade): string {
  return layers
    .map(({ id, group, mask: { from } }) => id + (group ? `:${group}` : '') + (from ? `<${from.node}` : ''))
    .join(' ');
}
