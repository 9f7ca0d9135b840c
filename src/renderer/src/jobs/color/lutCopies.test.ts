/*
 * Checks which LUTs a project is found to use, and how often their files are copied as projects
 * change and the window regains focus. The test puts LUTs in each place where a grade can sit
 * here, replaces the host's copying with a recorder, and then drives the copying only through
 * store changes and a focus event. The bare import stands first because modules are evaluated in
 * import order, so the testing setup runs before the store and the code under test load.
 */
import '#window/state/testing.ts';
import { expect, test, vi } from 'vitest';
import { defaultGrade, newColorLayer } from '#shared/color/grade.ts';
import { projectLutIds } from '#shared/color/projectLuts.ts';
import { createProject } from '#shared/project.ts';
import { builtinRef } from '#window/engine/loaded/luts.ts';
import { get, set } from '#window/state/store.ts';
import { host, projectWith } from '#window/state/testing.ts';
import { keepLutCopies } from './lutCopies.ts';

test('the LUTs of every sequence are the project’s, and each of their files is copied once a visit', () => {
  // A bare EventTarget takes the place of the window for listeners. The stub has to be set before
  // keepLutCopies runs, or its listener would miss the focus event sent to this page below. The
  // bind is needed because addEventListener is called as a plain function and would otherwise lose
  // its target.
  const page = new EventTarget();
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  // Builds a fresh grade on each call, so no two places share an object; only the LUT's id matters
  // to this test.
  const graded = (id: string) => ({ ...defaultGrade(), lut: { ...builtinRef('', ''), id } });
  // One clip carries two LUTs: /a in its own grade and /b in the grade of a colour layer, so a
  // search that skips layers would miss /b.
  const color = { ...graded('file:/a'), layers: [{ ...newColorLayer('n', ''), grade: graded('file:/b') }] };
  // /c is used only by a clip inside the second sequence, so it turns up only if the clips of
  // sequences are searched too.
  const aside = projectWith([{ id: 'nested', start: 0, duration: 1, color: graded('file:/c') }]);
  const project = {
    ...projectWith([{ id: 'clip', start: 0, duration: 1, color }]),
    grade: graded('builtin:cinema'),
    sequences: { aside: { ...aside, id: 'aside', grade: graded('file:/a') } },
  };
  // Collects a path for each copy asked for, duplicates included, so that the lists compared below
  // also count the copies.
  const copied: string[] = [];
  host.cacheLut = async (path) => {
    copied.push(path);
  };
  // Starts before the graded project is set, so the copies recorded come from the store change
  // that follows.
  keepLutCopies();
  set({ project });
  // Five grades name four different LUTs: file:/a sits on the clip and on the second sequence's
  // grade, yet is listed once. Sorting keeps the order of the search out of the test.
  expect(projectLutIds(get().project).sort()).toEqual(['builtin:cinema', 'file:/a', 'file:/b', 'file:/c']);
  // Going to an empty project and back sets the graded contents a second time, which must not copy
  // anything again.
  set({ project: createProject() });
  set({ project: { ...get().project, ...project } });
  // Three copies after two rounds with the same LUTs: each file was copied once, and
  // builtin:cinema never, as only the file: ids lead to a path. Nothing is awaited since the
  // project was set, so cacheLut has to be called within the store change itself.
  expect(copied.sort()).toEqual(['/a', '/b', '/c']);
  // Another program may have changed them.
  page.dispatchEvent(new Event('focus'));
  // A new object with the same contents makes the store see a change without altering any LUT, so
  // further copies can only be due to the focus event.
  set({ project: { ...get().project } });
  // The recorder was not emptied, so the three earlier paths and three new ones make six, each
  // file twice.
  expect(copied.sort()).toEqual(['/a', '/a', '/b', '/b', '/c', '/c']);
});
