import './testing.ts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createProject, type Project } from '#shared/project.ts';
import * as store from './store.ts';
import { asset, host, projectWith } from './testing.ts';

const { get, set } = store;

store.startAutosave();

let saved: Project[] = [];

const read = (json: Uint8Array): Project => JSON.parse(new TextDecoder().decode(json));

function change(name = `name ${Math.random()}`): void {
  store.edit((draft) => {
    draft.name = name;
  });
}

beforeEach(async () => {
  vi.useFakeTimers();
  host.saveProject = async ({ json }) => {
    saved.push(read(json));
  };
  await store.startNewProject({ name: 'film' }, true);
  set({ ready: true });
  await vi.advanceTimersByTimeAsync(1000);
  saved = [];
});

afterEach(() => {
  vi.useRealTimers();
});

it('saves once, 700 ms after the last of quick changes', async () => {
  for (let n = 0; n < 10; n++) {
    change();
    await vi.advanceTimersByTimeAsync(100);
  }
  expect(saved).toHaveLength(0);
  await vi.advanceTimersByTimeAsync(600);
  expect(saved).toEqual([get().project]);
});

it('is not put off by job progress, and by playback for no more than 2 s', async () => {
  change();
  for (let ms = 0; ms < 800; ms += 100) {
    set({ importing: ms });
    await vi.advanceTimersByTimeAsync(100);
  }
  expect(saved).toHaveLength(1);

  change();
  for (let ms = 0; ms <= 2000; ms += 100) {
    store.setPlayhead(ms / 1000);
    await vi.advanceTimersByTimeAsync(100);
  }
  expect(saved).toHaveLength(2);
});

it('waits for the end of a drag', async () => {
  store.beginGesture();
  change();
  await vi.advanceTimersByTimeAsync(40_000);
  expect(saved).toHaveLength(0);
  store.endGesture();
  await vi.advanceTimersByTimeAsync(700);
  expect(saved).toHaveLength(1);
});

it('shows a failed save, tries again, and never replaces what could not be written', async () => {
  const save = host.saveProject;
  host.saveProject = async () => {
    throw new Error("Error invoking remote method 'saveProject': Error: disk full");
  };
  host.loadProject = async () => createProject('other');
  change('precious');
  await vi.advanceTimersByTimeAsync(700);
  expect(get().saveError).toBe('disk full');
  expect(await store.openProject('other')).toBe(false);
  expect(await store.startNewProject()).toBe(false);
  expect(get().project.name).toBe('precious');

  host.saveProject = save!;
  store.beginGesture();
  await vi.advanceTimersByTimeAsync(5000);
  expect(saved).toEqual([]);
  store.endGesture();
  await vi.advanceTimersByTimeAsync(700);
  expect(saved.at(-1)?.name).toBe('precious');
  expect(get().saveError).toBeNull();
});

it('says that a save takes long, until it is through', async () => {
  let written = () => {};
  host.saveProject = () =>
    new Promise((resolve) => {
      written = resolve;
    });
  change();
  await vi.advanceTimersByTimeAsync(700 + 4000);
  expect(get().saveSlow).toBe(true);
  written();
  await vi.advanceTimersByTimeAsync(0);
  expect(get().saveSlow).toBe(false);
});

it('writes the open project before it opens another one, also what changes meanwhile', async () => {
  change('first');
  host.loadProject = async () => {
    if (saved.length < 2) change('last words');
    return createProject('other');
  };
  expect(await store.openProject('other')).toBe(true);
  expect(saved.map((project) => project.name)).toEqual(['first', 'last words']);
  expect(get().project.name).toBe('other');
});

it('saves an undo that came while the change was being written', async () => {
  let written = () => {};
  host.saveProject = ({ json }) => {
    saved.push(read(json));
    return new Promise((resolve) => {
      written = resolve;
    });
  };
  change('first');
  await vi.advanceTimersByTimeAsync(700);
  store.undo();
  const opened = store.startNewProject();
  written();
  await vi.advanceTimersByTimeAsync(0);
  written();
  await opened;
  expect(saved.slice(0, 2).map((project) => project.name)).toEqual(['first', 'film']);
});

it('opens the project that was asked for last', async () => {
  host.loadProject = async (id) => {
    await new Promise((resolve) => setTimeout(resolve, id === 'slow' ? 500 : 10));
    return createProject(id);
  };
  const both = [store.openProject('slow'), store.openProject('quick')];
  await vi.advanceTimersByTimeAsync(2000);
  expect(await Promise.all(both)).toEqual([false, true]);
  expect(get().project.name).toBe('quick');
});

it('sends again what nobody has confirmed when the page goes', async () => {
  const confirm: (() => void)[] = [];
  host.saveProject = ({ json }) => {
    saved.push(read(json));
    return new Promise((resolve) => confirm.push(resolve));
  };
  change('under way');
  await vi.advanceTimersByTimeAsync(700);
  store.leavePage();
  expect(saved.map((project) => project.name)).toEqual(['under way', 'under way']);
  for (const written of confirm) written();
  await vi.advanceTimersByTimeAsync(0);
  store.leavePage();
  expect(saved).toHaveLength(2);
});

it('leaves the file of an opened project alone until its user changes something', async () => {
  const damaged = { ...projectWith([]), id: 'p', name: 'old', assets: { m: asset({ id: 'm' }) }, clips: { c: null } };
  host.loadProject = async () => damaged;
  await store.openProject('p');
  expect(get()).toMatchObject({ leftOut: [{ what: 'clips', count: 1 }], project: { name: 'old', clips: {} } });
  store.patchAsset('m', { thumb: '/thumb.jpg' });
  await vi.advanceTimersByTimeAsync(5000);
  store.leavePage();
  expect(saved).toEqual([]);
  const kept: unknown[] = [];
  host.saveProject = async ({ json, keepOld }) => {
    saved.push(read(json));
    kept.push(keepOld);
  };
  for (const name of ['new', 'newer']) {
    change(name);
    await vi.advanceTimersByTimeAsync(5000);
  }
  expect(saved[0]).toMatchObject({ id: 'p', name: 'new', assets: { m: { thumb: '/thumb.jpg' } } });
  // Of the file that was read in part, a copy stays; the next save replaces a whole one.
  expect(kept).toEqual([true, undefined]);
});

it('opens the last project at the start, unless the window went down with it', async () => {
  host.lastProjectId = async () => 'last';
  host.loadProject = async (id) => ({ ...createProject('of last time'), id });
  host.isDoubted = async (id) => id === 'last';
  await store.boot(store.lastProject());
  expect(get()).toMatchObject({ ready: true, doubted: 'last', damaged: null, project: { name: 'film' } });
  host.isDoubted = async () => false;
  await store.boot(store.lastProject());
  expect(get()).toMatchObject({ doubted: null, damaged: null, project: { name: 'of last time' } });
  host.loadProject = async () => null;
  await store.boot(store.lastProject());
  expect(get()).toMatchObject({ doubted: null, damaged: 'last' });
});

it('shows a film at its own zoom, whatever was open before', async () => {
  const long = projectWith([{ id: 'talk', start: 0, duration: 1200 }]);
  const short = projectWith([{ id: 'talk', start: 0, duration: 9 }]);
  const zooms: number[] = [];
  for (const film of [long, short]) {
    host.loadProject = async () => film;
    await store.openProject(film.id);
    zooms.push(get().pps);
  }
  expect(1200 * zooms[0]!).toBeCloseTo(1000);
  expect(zooms[1]).toBe(80);
});
