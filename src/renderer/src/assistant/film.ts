/**
 * The film that the export tool makes. Exporting takes longer than many applications wait: the same call made again
 * gets the answer to the first one. The person sees the progress, and can stop it.
 */

import { create } from 'zustand';
import { shallow } from 'zustand/vanilla/shallow';
import type { Project } from '#shared/project.ts';
import { api } from '#window/state/store.ts';
import { type Args, type Call, fail, project, type ToolOutcome } from './tool.ts';

type FilmState = {
  /** A share; null while no tool makes a film. */
  done: number | null;
  /** Whether `done` is the progress of the sound clean-up that the film waits for. */
  isCleaning: boolean;
};

const NO_FILM: FilmState = { done: null, isCleaning: false };
export const useFilm = create<FilmState>()(() => NO_FILM);

export type Making = {
  stop: AbortController;
  /** The project that is exported, once everything that it needs is there. */
  film: Project;
};

type MadeFilm = { result: { path: string }; line: string };

/** `made` is the moment at which the film was finished, by `performance.now()`. */
type Asked = { args: string; making: Making; answer: Promise<MadeFilm>; made: number };

let last: Asked | null = null;

/** How long an answer is kept for an application that gave up waiting, in milliseconds. */
const KEPT = 60_000;

const CHANGED = 'the timeline has changed since this film was begun; export again to have the changes in it';

export function stopFilm(): void {
  last?.making.stop.abort();
}

/** What decides how a film looks and sounds. The media items are left out, since background jobs add to them. */
function contentOf({ clips, tracks, sequences, grade, width, height, fps }: Project) {
  return { clips, tracks, sequences, grade, width, height, fps };
}

/** Whether the film would be the same now. */
function isAsFilmed({ film }: Making): boolean {
  return shallow(contentOf(project()), contentOf(film));
}

/** Whether the last film can answer the same call: nothing has changed since, and its file is still there. */
async function isThere({ making, made, answer }: Asked): Promise<boolean> {
  if (!isAsFilmed(making) || performance.now() - made > KEPT) return false;
  return api.fileExists((await answer).result.path);
}

function beginFilm(args: string, make: (making: Making) => Promise<MadeFilm>): Asked {
  const making = { stop: new AbortController(), film: project() };
  useFilm.setState({ done: 0 });
  const ended = async () => {
    try {
      const film = await make(making);
      asked.made = performance.now();
      return film;
    } finally {
      useFilm.setState(NO_FILM);
    }
  };
  const asked: Asked = { args, making, answer: ended(), made: Number.NEGATIVE_INFINITY };
  return asked;
}

/** Makes a film with `make`, or returns the one that the same call has made or is making. */
export async function filmFor(
  given: Args,
  { stop }: Call,
  make: (making: Making) => Promise<MadeFilm>,
): Promise<ToolOutcome> {
  const args = JSON.stringify(given);
  const isMade = last?.args === args && (await isThere(last));
  const isRunning = useFilm.getState().done !== null;
  if (isRunning && last?.args !== args) fail('another film is being made; call again once it is done');
  if (!last || !(isMade || isRunning)) last = beginFilm(args, make);
  const { making, answer } = last;
  stop.addEventListener('abort', () => making.stop.abort());
  const { result, line } = await answer;
  return { result: isAsFilmed(making) ? result : { ...result, note: CHANGED }, line };
}
