/**
 * The window's small data files, for what the user keeps across projects. Each is read at its first use; from then on
 * the window knows what it holds, and writes it whole after every change.
 */

import { create } from 'zustand';
import { type Losses, parseJson, type Shape } from '#shared/shape.ts';
import { api, reasonOf } from './api.ts';

/**
 * What can go wrong. "unread" and "unsaved" are tried again. Of a "damaged" file a copy is kept, and what is good of it
 * is used.
 */
export const TROUBLES = ['unread', 'unsaved', 'damaged'] as const;

type DataTrouble = {
  what: (typeof TROUBLES)[number];
  /** The reason, or the copy's name. */
  detail: string;
};

/** The problems that the user is told about, by the names of the files. */
export const useDataTrouble = create<Record<string, DataTrouble>>()(() => ({}));

export function clearDataTrouble(name: string): void {
  const { [name]: _, ...others } = useDataTrouble.getState();
  useDataTrouble.setState(others, true);
}

type DataFile<T> = {
  /** Reads the file; only the first call does. */
  load(): Promise<void>;
  /** Changes what the file holds: at once, or as soon as it is read. */
  change(to: (value: T) => T): void;
};

const RETRY_DELAY = 5_000;

/** `show` receives what the file holds, once it is read and after each change, and puts it into a store. */
export function dataFile<T extends object>(
  name: string,
  shape: Shape<T>,
  empty: T,
  show: (value: T) => void,
): DataFile<T> {
  let value: T | null = null;
  let reading: Promise<void> | null = null;
  let early: ((value: T) => T)[] = [];
  let retry: ReturnType<typeof setTimeout> | undefined;

  function fail(what: DataTrouble['what'], error: unknown, again: () => void): void {
    useDataTrouble.setState({ [name]: { what, detail: reasonOf(error) } });
    clearTimeout(retry);
    retry = setTimeout(again, RETRY_DELAY);
  }

  function load(): Promise<void> {
    reading ??= read().catch((error) => {
      reading = null;
      fail('unread', error, load);
    });
    return reading;
  }

  async function read(): Promise<void> {
    const text = await api.readData(name);
    const lost: Losses = new Map();
    const found = text === null ? empty : shape(parseJson(text), lost);
    const damaged = !found || lost.size > 0;
    const copy = `${name}-damaged-${Date.now()}`;
    if (text !== null && damaged) await api.writeData(copy, text);

    clearDataTrouble(name);
    if (damaged) useDataTrouble.setState({ [name]: { what: 'damaged', detail: `${copy}.json` } });
    value = early.reduce((before, to) => to(before), found ?? empty);
    show(value);
    if (damaged || early.length > 0) save();
    early = [];
  }

  async function save(): Promise<void> {
    const saved = value;
    clearTimeout(retry);
    try {
      await api.writeData(name, JSON.stringify(saved));
      if (useDataTrouble.getState()[name]?.what === 'unsaved') clearDataTrouble(name);
    } catch (error) {
      // If there was another change since, only its save counts.
      if (saved === value) fail('unsaved', error, save);
    }
  }

  function change(to: (value: T) => T): void {
    if (value) {
      value = to(value);
      show(value);
      save();
    } else {
      early.push(to);
      load();
    }
  }

  return { load, change };
}
