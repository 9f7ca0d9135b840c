/*
 * Switches the language from Arabic to English and back, checking that numbered sequence names
 * follow, open or not, while a chosen name stays.
 */
import './testing.ts';
import { expect, it } from 'vitest';
import * as store from './store.ts';
import { projectWith } from './testing.ts';

const { get, set } = store;

it('calls sequences without a name of their own by the language of the interface', () => {
  set({ lang: 'ar', project: projectWith([]) });
  store.newSequence({ name: 'Teaser' });
  store.newSequence();
  store.setLang('en');
  const { project } = get();
  const names = [project.seqName, ...Object.values(project.sequences).map(({ name }) => name)];
  // Teaser ends in no digits, so it matches no default name; it still takes the second place,
  // hence 03 for the next.
  expect(names.sort()).toEqual(['Sequence 01', 'Sequence 03', 'Teaser']);
  store.setLang('ar');
  expect(get().project.seqName).toBe('سيكونس 03');
});
