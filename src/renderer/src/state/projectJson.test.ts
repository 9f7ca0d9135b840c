import { produce } from 'immer';
import { expect, test } from 'vitest';
import { emptySequence } from '#shared/project.ts';
import { projectJson } from './projectJson.ts';
import { asset, projectWith } from './testing.ts';

const read = (json: Uint8Array) => JSON.parse(new TextDecoder().decode(json));

test('the file holds the whole project after every change', () => {
  const first = projectWith([
    { id: 'a', start: 0, duration: 1, name: 'كليب "واحد"\n' },
    { id: 'b', start: 1, duration: 1, color: undefined },
  ]);
  const steps = [
    first,
    produce(first, (draft) => {
      draft.clips.a!.start = 5;
      draft.assets['m"1'] = asset({ id: 'm"1' });
    }),
    produce(first, (draft) => {
      draft.sequences.s = { ...emptySequence(), clips: draft.clips, id: 's', name: 'second' };
      draft.clips = { b: draft.clips.b!, a: { ...draft.clips.b!, id: 'a' } };
    }),
    produce(first, (draft) => {
      // One record in two places, and one that isn't there.
      Object.assign(draft.clips, { a: draft.clips.b, c: undefined });
    }),
    produce(first, (draft) => {
      draft.clips = {};
    }),
    projectWith([]),
  ];
  for (const project of steps) expect(read(projectJson(project))).toEqual(JSON.parse(JSON.stringify(project)));
});
