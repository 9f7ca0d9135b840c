import { expect, test } from 'vitest';
import { texts } from '#window/i18n/index.ts';
import { favouriteSection, lutSections, shownSections } from './lutSections.ts';

const entry = (path: string) => ({ path, name: path.slice(1, -5) });
const group = (source: 'folder' | 'resolve', title: string, ...paths: string[]) => ({
  id: `${source}:/${title}`,
  source,
  title,
  folder: `/${title}`,
  luts: paths.map(entry),
  removable: source === 'folder',
});
const LIBRARY = [
  group('folder', 'Pack', '/Warm sun.cube', '/Film.cube'),
  group('resolve', 'Resolve · Film', '/Film.cube'),
];
const sections = lutSections('en', texts('en'), [entry('/Mine.cube')], LIBRARY);
const marked = favouriteSection(sections, ['file:/Film.cube', 'builtin:bw', 'file:/gone.cube'], 'Favourites');
const shown = (filter: Parameters<typeof shownSections>[1], search: string) =>
  shownSections(sections, filter, search, marked).map(({ title, items }) => [title, items.map(({ name }) => name)]);

test('ready looks come first, then the own files, then the library', () => {
  expect(sections.map(({ title }) => title).slice(6)).toEqual(['Black & White', 'My LUTs', 'Pack', 'Resolve · Film']);
  expect(sections.flatMap(({ items }) => items)).toHaveLength(49 + 4);
  expect(sections.filter(({ startClosed }) => startClosed)).toHaveLength(1);
});

test('favourites are shown once, in the order of the sections', () => {
  expect(shown('fav', '')).toEqual([['Favourites', ['Black & White', 'Film']]]);
});

test('a search keeps a whole section by its title, and others’ LUTs by their names', () => {
  const found = shown('all', ' WARM ');
  expect(found.map(([title, names]) => [title, names!.length])).toEqual([
    ['Warm', 7],
    ['Black & White', 1],
    ['Pack', 1],
  ]);
  expect(shown('resolve', 'warm')).toEqual([]);
});
