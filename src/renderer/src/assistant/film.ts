/**
 * The film that a tool makes. That takes longer than many applications wait: whoever makes the same call again gets the
 * answer to the first one. The person sees how the film comes on, and can stop it.
 */

import { create } from 'zustand';
import { shallow } from 'zustand/vanilla/shallow';
import type { Project } from '#shared/project.ts';
import { api } from '#window/state/store.ts';
import { type Args, type Call, fail, project, type ToolOutcome } from './tool.ts';

type FilmState = {
  /** A share; null while no tool makes a film. */
  done: number | null;
  /** That is of the clean sound for which the film waits. */
  isCleaning: boolean;
};

const NO_FILM: FilmState = { done: null, isCleaning: false };
export const useFilm = create<FilmState>()(() => NO_FILM);

export type Making = {
  stop: AbortController;
  /** What is filmed, as soon as all is there that it needs. */
  film: Project;
};

type MadeFilm = { result: { path: string }; line: string };

/** `made` is when it was, in milliseconds of the window. */
type Asked = { args: string; making: Making; answer: Promise<MadeFilm>; made: number };

let last: Asked | null = null;

/** How long an answer is kept for whoever had given up waiting for it, in milliseconds. */
const KEPT = 60_000;

const CHANGED = 'the timeline has changed since this film was begun; export again to have the changes in it';

export function stopFilm(): void {
  last?.making.stop.abort();
}

/** What a film is made of, but for its files: what is known of these changes by itself. */
function contentOf({ clips, tracks, sequences, grade, width, height, fps }: Project) {
  return { clips, tracks, sequences, grade, width, height, fps };
}

/** Whether the film would be the same now. */
function isAsFilmed({ film }: Making): boolean {
  return shallow(contentOf(project()), contentOf(film));
}

/** Whether the film that was made last can be had for the same call. */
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

/** Has `make` make a film, unless the same call has had it made. */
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
